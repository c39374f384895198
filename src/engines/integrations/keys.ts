/** Under which key the hub keeps what belongs to a business and a provider. */
export const keyOf = (businessId: string, providerId: string): string => `${businessId}:::${providerId}`;

export const monthlyKeyOf = (businessId: string, providerId: string, month: string): string =>
  `${keyOf(businessId, providerId)}:::${month}`;
