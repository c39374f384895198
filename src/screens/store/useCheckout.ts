/** What a customer answers at the checkout, and the order that comes of it. */
import { useState } from "react";
import {
  type DeliveryAddress,
  onlineStoreEngine as engine,
  type OnlineOrder,
  type OnlineStore,
  type PaymentMethod,
} from "../../engines/onlineStore/index.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { newId } from "../../shared/ids.ts";
import { isIndianMobile, isValidOptionalEmail, phoneDigits } from "../../shared/phones.ts";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { CHECKOUT_REQUIRED_CONSENTS, ConsentEngine, LegalPolicyEngine } from "../../utils/legal/index.ts";
import { type Storefront, takesOrders } from "./useStorefront.ts";

export type CheckoutStep = "CONTACT" | "ADDRESS" | "PAYMENT";

const nobody = { name: "", phone: "", email: "" };
const nowhere = { addressLine1: "", addressLine2: "", city: "", state: "", pincode: "", landmark: "" };
export type Contact = typeof nobody;
export type Address = typeof nowhere;

const unticked = {
  TERMS: false,
  PRIVACY: false,
  REFUND: false,
  PAYMENT: false,
  DELIVERY: false,
  COOKIE: false,
  MARKETING: false,
};

type Faults = Partial<Record<keyof Contact | keyof Address, string>>;

function faultsIn({ name, phone, email }: Contact): Faults {
  return {
    ...(!name.trim() && { name: "Apna naam likhein" }),
    ...(!isIndianMobile(phone) && { phone: "10 digit ka mobile number likhein" }),
    ...(!isValidOptionalEmail(email) && { email: "Yeh email sahi nahi lagta" }),
  };
}

function faultsAt({ addressLine1, city, pincode }: Address): Faults {
  return {
    ...(!addressLine1.trim() && { addressLine1: "Ghar aur gali likhein" }),
    ...(!city.trim() && { city: "Sheher likhein" }),
    ...(!/^\d{6}$/.test(phoneDigits(pincode)) && { pincode: "6 digit ka PIN code likhein" }),
  };
}

/** Nothing receives a real gateway's word yet, and a played one books nobody's money. */
export const paymentMethodsOf = (businessId: string): readonly PaymentMethod[] =>
  isDemonstrationBusiness(businessId) ? ["COD", "TEST_MOCK_GATEWAY"] : ["COD"];

export function useCheckout(front: Storefront, store: OnlineStore, onPlaced: (order: OnlineOrder) => void) {
  const { businessId, storeId } = store;
  const [contact, setContact] = useState(nobody);
  const [address, setAddress] = useState(nowhere);
  const [paymentMethod, setPaymentMethod] = useState<PaymentMethod>("COD");
  const [ticks, setTicks] = useState<Record<string, boolean>>(unticked);
  const [wantsUpdates, setWantsUpdates] = useState(true);
  const [step, setStep] = useState<CheckoutStep>("CONTACT");
  const [faults, setFaults] = useState<Faults>({});
  const { isBusy: isPlacing, error, save } = useSaving();
  // One for each opened checkout: a second press, or a try after a lost answer, makes no second order.
  const [idempotencyKey] = useState(() => newId("idem_web", 5));
  const [guestId] = useState(() => newId("guest"));

  const isDelivery = front.mode === "DELIVERY";
  const email = contact.email.trim();
  const userId = email || (contact.phone ? `guest_${phoneDigits(contact.phone)}` : guestId);

  /** The first question that is not answered yet stands open. */
  const check = (): boolean => {
    const who = faultsIn(contact);
    const where = isDelivery ? faultsAt(address) : {};
    setFaults({ ...who, ...where });
    const missing = Object.keys(who).length > 0 ? "CONTACT" : Object.keys(where).length > 0 ? "ADDRESS" : undefined;
    if (missing) setStep(missing);
    return !missing;
  };

  const order = async (): Promise<string | undefined> => {
    if (!check()) return "Naam, number aur address poora karein.";
    // The shop may have closed while the address was typed.
    if (!takesOrders(store)) return "Abhi order band hain.";
    const areTermsThere = CHECKOUT_REQUIRED_CONSENTS.every(
      ({ policyType }) => !!LegalPolicyEngine.getPublishedPolicyByType(policyType),
    );
    if (!areTermsThere) return "Abhi online order nahi ho sakta. Dukaan ko call karke order karein.";
    const { cart } = front;
    const consents = ConsentEngine.validateAndRecordCheckoutConsents({
      userId,
      userEmail: email,
      businessId,
      submittedConsents: Object.entries(ticks).map(([consentType, accepted]) => ({ consentType, accepted })),
      orderContext: { grandTotal: cart.grandTotal },
    });
    if (!consents.isValid) {
      return "Please accept all required terms and statutory policies before placing your order.";
    }
    const deliveryAddress: DeliveryAddress = { fullName: contact.name.trim(), phone: contact.phone, ...address };
    const placed = await engine.placeOnlineOrder({
      businessId,
      storeId,
      cart: { items: front.lines, fulfillmentMode: front.mode },
      customer: {
        fullName: contact.name,
        phone: contact.phone,
        email,
        isGuest: true,
        wantsOffers: ticks.MARKETING === true,
      },
      ...(isDelivery && { deliveryAddress }),
      paymentMethod,
      idempotencyKey,
      shownTotal: cart.grandTotal,
      wantsUpdates,
    });
    if (!placed.success) return placed.error || "Failed to place order. Please check item availability.";
    onPlaced(placed.order);
    return undefined;
  };

  return {
    contact,
    changeContact: (changes: Partial<Contact>) => {
      setContact({ ...contact, ...changes });
      setFaults({});
    },
    address,
    changeAddress: (changes: Partial<Address>) => {
      setAddress((now) => ({ ...now, ...changes }));
      setFaults({});
    },
    paymentMethod,
    setPaymentMethod,
    ticks,
    tick: (type: string, isAccepted: boolean) => setTicks((now) => ({ ...now, [type]: isAccepted })),
    setWantsUpdates,
    step,
    setStep,
    faults,
    error,
    isPlacing,
    isDelivery,
    userId,
    email,
    place: () => save(order),
  };
}
