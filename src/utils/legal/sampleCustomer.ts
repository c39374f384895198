/** The customer who exists only to show and check the system; each start begins with the same records of hers. */
export const sampleCustomer = {
  id: "usr_customer_delhi_01",
  name: "Asha Verma",
  email: "asha.verma@customer.example",
  phone: "+91 98111 00031",
} as const;

export const sampleShopId = "biz_delhi_retail_01";
