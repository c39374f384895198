interface ChoosableSupplier {
  id: string;
  name: string;
  companyName?: string | undefined;
  mobile?: string | undefined;
}

/** Found by name, company and number: two suppliers may share a name. */
export const supplierOption = ({ id, name, companyName, mobile }: ChoosableSupplier) => ({
  value: id,
  label: [name, companyName !== name && companyName, mobile].filter(Boolean).join(" · "),
});
