/**
 * The counter's accounts and the vendor khata don't say whose they are. What is made of one of them is made once, for the
 * business whose books it stands in.
 */
export function forOwner<Made>(make: (businessId: string) => Made): (businessId: string) => Made {
  let made: Made | undefined;
  return (businessId) => {
    made ??= make(businessId);
    return made;
  };
}
