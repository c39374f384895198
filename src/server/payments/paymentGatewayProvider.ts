/** Online payment gateways behind one set of operations; without a gateway's keys everything is simulated and says so. */
import { createHmac } from "node:crypto";
import { newId } from "../../shared/ids.ts";
import { SecurityHardeningEngine } from "../../utils/securityHardeningEngine.ts";
import { settings } from "../settings.ts";

export const GatewayConfig = {
  get MOCK_SECRET() {
    return settings.razorpay.mockSecret;
  },
  get RAZORPAY_KEY_ID() {
    return settings.razorpay.keyId;
  },
  get RAZORPAY_KEY_SECRET() {
    return settings.razorpay.keySecret;
  },
  get RAZORPAY_WEBHOOK_SECRET() {
    return settings.razorpay.webhookSecret;
  },
  isRazorpayConfigured(): boolean {
    const { keyId, keySecret } = settings.razorpay;
    return Boolean(keySecret) && keyId.length > 5 && !/^rzp_(test_|live_)?mock/i.test(keyId);
  },
};

export const computeHmacSha256 = (data: string, secret: string): string =>
  createHmac("sha256", secret).update(data, "utf8").digest("hex");

export interface GatewayOrderRequest {
  /** The caller's own name for the order. */
  orderId: string;
  /** In rupees. */
  amount: number;
  currency?: string;
  receipt: string;
  notes?: Readonly<Record<string, string>>;
}

export interface GatewayOrderResult extends Record<string, unknown> {
  success: true;
  gatewayOrderId: string;
  provider: "MOCK_GATEWAY" | "RAZORPAY";
  amount: number;
  currency?: string;
  /** What the payment page of the gateway asks for; it is no secret. */
  keyId?: string;
  rawPayload: Record<string, unknown>;
}

export interface SignatureCheckResult {
  isValid: boolean;
  reason: string;
}

export interface PaymentGatewayAdapter {
  readonly providerType: GatewayOrderResult["provider"];
  createOrder(request: GatewayOrderRequest): Promise<GatewayOrderResult>;
  /** Checks what the gateway's payment page hands back. */
  verifySignature(check: {
    orderId: string;
    paymentId: string;
    signature: string;
    secret?: string;
  }): SignatureCheckResult;
  /** Checks a webhook by its body exactly as it was received. */
  verifyWebhookSignature(check: { rawBody: string; signature: string; secret?: string }): SignatureCheckResult;
  generateValidSignature(orderId: string, paymentId: string, secret?: string): string;
  generateValidWebhookSignature(rawBody: string, secret?: string): string;
}

interface Reasons {
  missing: string;
  valid: string;
  mismatch: string;
}

/** Without a secret no signature is accepted. */
function checkSignature(
  inputs: readonly string[],
  signature: string,
  secret: string,
  reasons: Reasons,
): SignatureCheckResult {
  if (!signature || inputs.some((input) => !input)) return { isValid: false, reason: reasons.missing };
  const expected = secret && computeHmacSha256(inputs.join("|"), secret);
  const isValid = expected !== "" && SecurityHardeningEngine.timingSafeEqual(expected, signature);
  return { isValid, reason: isValid ? reasons.valid : reasons.mismatch };
}

const inPaise = (rupees: number): number => Math.round(rupees * 100);

const simulated = (prefix: string, { amount, currency, receipt }: GatewayOrderRequest) => ({
  id: newId(prefix, 5),
  entity: "order",
  amount: inPaise(amount),
  currency,
  receipt,
});

export class MockPaymentProvider implements PaymentGatewayAdapter {
  readonly providerType = "MOCK_GATEWAY";

  async createOrder(request: GatewayOrderRequest): Promise<GatewayOrderResult> {
    const rawPayload = simulated("order_mock", request);
    const { amount, currency } = request;
    return { success: true, gatewayOrderId: rawPayload.id, provider: this.providerType, amount, currency, rawPayload };
  }

  verifySignature({ orderId, paymentId, signature, secret }: Parameters<PaymentGatewayAdapter["verifySignature"]>[0]) {
    return checkSignature([orderId, paymentId], signature, secret || GatewayConfig.MOCK_SECRET, {
      missing: "Missing signature verification parameters",
      valid: "Mock signature verified successfully.",
      mismatch: "Signature mismatch detected.",
    });
  }

  verifyWebhookSignature({
    rawBody,
    signature,
    secret,
  }: Parameters<PaymentGatewayAdapter["verifyWebhookSignature"]>[0]) {
    return checkSignature([rawBody], signature, secret || GatewayConfig.MOCK_SECRET, {
      missing: "Missing raw payload or signature",
      valid: "Webhook signature verified.",
      mismatch: "Invalid webhook signature.",
    });
  }

  generateValidSignature = (orderId: string, paymentId: string, secret?: string): string =>
    computeHmacSha256(`${orderId}|${paymentId}`, secret || GatewayConfig.MOCK_SECRET);

  generateValidWebhookSignature = (rawBody: string, secret?: string): string =>
    computeHmacSha256(rawBody, secret || GatewayConfig.MOCK_SECRET);
}

/** A till does not wait longer for a gateway that keeps silent. */
const longestWaitMs = 15_000;

export class RazorpayPaymentProvider implements PaymentGatewayAdapter {
  readonly providerType = "RAZORPAY";

  /** With live keys an order is the gateway's own or none: an invented one could never be paid. */
  async createOrder(request: GatewayOrderRequest): Promise<GatewayOrderResult> {
    const { amount, currency, notes = {} } = request;
    const rawPayload = GatewayConfig.isRazorpayConfigured()
      ? await this.orderLive(request)
      : { ...simulated("order_rzp", request), notes };
    return {
      success: true,
      gatewayOrderId: String(rawPayload.id),
      provider: this.providerType,
      amount,
      currency,
      keyId: GatewayConfig.RAZORPAY_KEY_ID,
      rawPayload,
    };
  }

  private async orderLive(request: GatewayOrderRequest): Promise<Record<string, unknown>> {
    const { keyId, keySecret, apiUrl } = settings.razorpay;
    const { amount, currency, receipt, orderId, notes = {} } = request;
    const order = { amount: inPaise(amount), currency: currency || "INR", receipt: receipt || orderId, notes };
    const answer = await fetch(`${apiUrl}/v1/orders`, {
      method: "POST",
      headers: {
        "Content-Type": "application/json",
        Authorization: `Basic ${Buffer.from(`${keyId}:${keySecret}`).toString("base64")}`,
      },
      body: JSON.stringify(order),
      signal: AbortSignal.timeout(longestWaitMs),
    }).catch((error: Error) => {
      console.warn("[Payments] The gateway could not be reached:", error.message);
      throw new Error("The payment gateway cannot be reached right now. Take cash or UPI, or try again.");
    });
    if (!answer.ok) {
      console.warn("[Payments] The gateway refused an order:", answer.status, (await answer.text()).slice(0, 500));
      throw new Error("The payment gateway refused this order. Take cash or UPI, or try again.");
    }
    const made = (await answer.json().catch(() => ({}))) as Record<string, unknown>;
    if (!made.id) throw new Error("The payment gateway's answer cannot be read. Take cash or UPI, or try again.");
    return made;
  }

  verifySignature({ orderId, paymentId, signature, secret }: Parameters<PaymentGatewayAdapter["verifySignature"]>[0]) {
    return checkSignature([orderId, paymentId], signature, secret || GatewayConfig.RAZORPAY_KEY_SECRET, {
      missing: "Missing required parameters (order_id, payment_id, signature)",
      valid: "Razorpay HMAC-SHA256 signature verified successfully.",
      mismatch: "Signature mismatch! Possible payload tampering detected.",
    });
  }

  verifyWebhookSignature({
    rawBody,
    signature,
    secret,
  }: Parameters<PaymentGatewayAdapter["verifyWebhookSignature"]>[0]) {
    return checkSignature([rawBody], signature, secret || GatewayConfig.RAZORPAY_WEBHOOK_SECRET, {
      missing: "Missing webhook body or signature",
      valid: "Webhook signature verified successfully.",
      mismatch: "Webhook signature validation failed.",
    });
  }

  generateValidSignature = (orderId: string, paymentId: string, secret?: string): string =>
    computeHmacSha256(`${orderId}|${paymentId}`, secret || GatewayConfig.RAZORPAY_KEY_SECRET);

  generateValidWebhookSignature = (rawBody: string, secret?: string): string =>
    computeHmacSha256(rawBody, secret || GatewayConfig.RAZORPAY_WEBHOOK_SECRET);
}

export { RazorpayPaymentProvider as RazorpayProvider };

export function getPaymentProvider(providerType = "MOCK_GATEWAY"): PaymentGatewayAdapter {
  if (providerType !== "RAZORPAY") return new MockPaymentProvider();
  if (GatewayConfig.RAZORPAY_KEY_ID) return new RazorpayPaymentProvider();
  console.warn("RAZORPAY_KEY_ID is not configured in .env; falling back to MockPaymentProvider.");
  return new MockPaymentProvider();
}
