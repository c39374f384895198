import type { PaymentMethod } from "../../engines/onlineStore/index.ts";

export const paymentNames: Record<PaymentMethod, string> = {
  COD: "Cash on delivery",
  ONLINE_PAYMENT: "Paid online",
  TEST_MOCK_GATEWAY: "Test payment",
};
