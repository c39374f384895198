import { sampleCustomer as customer, type TrustActor } from "../../../utils/customerTrust/index.ts";

export { customer };

/** This screen shows the customers' side by the sample customer, and acts as her. */
export const actor: TrustActor = { id: customer.id, name: customer.name, role: "CUSTOMER" };
