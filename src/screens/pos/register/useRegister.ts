import { useCallback, useMemo, useRef, useState } from "react";
import { INDUSTRY_BILLING_FIELDS } from "../../../config/industryRegistry/billFields.ts";
import { sellsOnInstalments } from "../../../config/industryRegistry/counter.ts";
import { type ReceiptPayload, retailReceipt } from "../../../engines/printing/index.ts";
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { groupIndian } from "../../../shared/money.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { useLanguage } from "../../../ui/kit/hooks/useLanguage.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { useUnfinished } from "../../../ui/page/unfinished.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { typedUnit } from "../../../ui/shop/typedUnit.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { chargedGst, getGstBillingConfig, gstTermsOf, startsWithGst } from "../../../utils/gstBilling.ts";
import type { CounterItem } from "../items.ts";
import { receiptShop } from "../receiptShop.ts";
import { useCounterItems } from "../useCounterItems.ts";
import { useGstPreferences } from "../useGstPreferences.ts";
import { useKeptDraft } from "../useKeptDraft.ts";
import { shopBillMessage } from "../whatsAppBill.ts";
import { concernsOf, type Details } from "./details.ts";
import {
  bookedBill,
  countedMoney,
  drawInvoiceNumber,
  type GstRegisterInvoice,
  invoiceOf,
  type RegisterLine,
  type RegisterTerms,
  refusalOf,
  registerTotals,
  withCount,
  withItem,
} from "./registerBill.ts";

const gstOf = (businessId: string) => ({
  isGstOn: startsWithGst(businessId),
  ...gstTermsOf(getGstBillingConfig(businessId)),
});

interface RegisterDraft {
  /** The trade's details for the lines added next. */
  values: Readonly<Record<string, string>>;
  lines: readonly RegisterLine[];
  customerName: string;
  customerPhone: string;
  terms: RegisterTerms;
  /** When a number was first drawn for this bill; preview, message and invoice then carry the same one. */
  numberedAt?: number | undefined;
}

export function useRegister(businessId: string, onInvoiceCreated?: (invoice: GstRegisterInvoice) => Promise<boolean>) {
  const { profile } = useIndustry();
  const toast = useToast(3500, "pos");
  const items = useCounterItems(businessId);
  const accounts = useStore(() => DukanStoreEngine.getKhataHolders(businessId), DUKAN_STORE_UPDATED_EVENT);
  const { language } = useLanguage();
  const known = INDUSTRY_BILLING_FIELDS[profile.id];
  // Who reads English finds the Hindi name below it.
  const fields =
    language === "hi" ? known.map((field) => ({ ...field, label: field.hindiLabel, hindiLabel: "" })) : known;

  const draftKey = `register:${businessId}:${profile.id}`;
  const { draft, change } = useKeptDraft<RegisterDraft>(draftKey, () => ({
    values: {},
    lines: [],
    customerName: "",
    customerPhone: "",
    terms: { paymentMode: "UPI", discountPercent: "0", downPayment: "0", months: "6", ...gstOf(businessId) },
  }));
  const { values, lines, customerName, customerPhone, terms } = draft;
  useUnfinished(lines.length > 0);
  const set = (fieldsNow: Partial<RegisterDraft>) => change((now) => ({ ...now, ...fieldsNow }));
  const [preview, setPreview] = useState<{ receipt: ReceiptPayload; isNew: boolean }>();
  const last = useRef<{ invoice: GstRegisterInvoice; receipt: ReceiptPayload }>(undefined);
  const totals = useMemo(() => registerTotals(lines, terms), [lines, terms]);
  const counted = countedMoney(terms, totals);
  const concernsIn = (details: Details) => concernsOf(details, counted, fields);

  const followGst = useCallback(
    () => change((now) => ({ ...now, terms: { ...now.terms, ...gstOf(businessId) } })),
    [businessId, change],
  );
  useGstPreferences(businessId, draftKey, followGst);

  const add = (item: CounterItem) => {
    const filled = fields.flatMap(({ key }) => (values[key] ? [[key, values[key]] as const] : []));
    const typed = Object.fromEntries(filled);
    const next = withItem(lines, item, typed, profile.id, nowMs());
    if ("refusal" in next) return toast.error(next.refusal);
    // What was typed of one thing, such as its batch, MRP or weight, is not the next thing's; the patient's doctor is.
    const ofVisit = filled.filter(([key]) => fields.some((field) => field.ofVisit && field.key === key));
    set({ lines: next.lines, values: Object.fromEntries(ofVisit) });
    const concerns = concernsIn(typed);
    if (concerns) toast.warning(`${item.name}: ${concerns}`);
    else toast.success(next.isAnother ? `Added another ${item.name}` : `Added ${item.name} to Bill`);
  };

  /** The bill on the screen, under a number that is still free. */
  const drawInvoice = () => {
    const numberedAt = draft.numberedAt ?? nowMs();
    set({ numberedAt });
    return invoiceOf(lines, terms, {
      invoiceNumber: drawInvoiceNumber(profile.code, numberedAt, DukanStoreEngine.getState(businessId).bills),
      customerName,
      customerPhone,
      industry: profile.id,
      date: nowIso(),
    });
  };

  const billOf = (invoice: GstRegisterInvoice) => ({
    ...bookedBill(invoice),
    billNumber: invoice.invoiceNumber,
    createdAt: invoice.date,
    paymentMode: invoice.paymentMode,
  });
  const receiptOf = (invoice: GstRegisterInvoice, khataBalance?: number) =>
    retailReceipt(billOf(invoice), {
      ...receiptShop(businessId, profile),
      khataBalance,
      gst: chargedGst(invoice.items, terms.splitCgstSgst),
    });

  const isCreating = useRef(false);
  const create = async () => {
    const refusal = refusalOf(lines, terms, customerPhone);
    if (refusal) return toast.error(refusal);
    if (isCreating.current) return;
    isCreating.current = true;
    try {
      const invoice = drawInvoice();
      let storing: Promise<boolean> | undefined;
      try {
        storing = onInvoiceCreated?.(invoice);
      } catch (failure) {
        return toast.error(sentenceOf(failure));
      }
      const receipt = receiptOf(invoice, DukanStoreEngine.khataBalanceOf(bookedBill(invoice), businessId));
      last.current = { invoice, receipt };
      // At once: what is picked while the disk is busy is the next customer's.
      change((now) => ({
        ...now,
        customerName: "",
        customerPhone: "",
        values: {},
        lines: [],
        numberedAt: undefined,
        // The next customer neither gets this one's discount, nor has paid his share, nor lives where he does.
        terms: { ...now.terms, ...gstOf(businessId), discountPercent: "0", downPayment: "0", isInterState: false },
      }));
      const isStored = (await storing) ?? true;
      setPreview({ receipt, isNew: true });
      const text = `Bill #${invoice.invoiceNumber}`;
      if (isStored) {
        toast.success(`✓ ${text} safaltapoorvak ban gaya! Total: ₹${groupIndian(invoice.grandTotal)}`);
      } else toast.error(`${text} abhi save nahi hua. Page band na karein.`);
    } finally {
      isCreating.current = false;
    }
  };

  const whatsApp = useWhatsApp();
  const sendOnWhatsApp = async () => {
    // After a bill is made its lines are gone from the screen, and it is the one that is meant.
    const invoice = lines.length > 0 ? drawInvoice() : last.current?.invoice;
    if (!invoice) return toast.error(refusalOf([], terms, customerPhone));
    const bill = billOf(invoice);
    const units = new Map(invoice.items.map((line, at) => [bill.items[at]?.id, line.unit]));
    const text = "WhatsApp khul gaya: invoice wahan se bhejein.";
    await whatsApp.send({
      ...shopBillMessage(businessId, bill, {
        shopName: receiptShop(businessId, profile).unnamedShop.name,
        unnamed: "Walk-in Guest",
        unitOf: (id) => units.get(id) || "Unit",
        itemText: (name, quantity, unit) => `${name} (${quantity} ${unit})`,
      }),
      texts: { sent: "✓ WhatsApp invoice sent directly via Connected Shop WhatsApp!", link: text },
    });
  };

  return {
    items,
    accounts,
    fields,
    values,
    setValue: (key: string, value: string) => change((now) => ({ ...now, values: { ...now.values, [key]: value } })),
    lines,
    typedUnit: (unit: string) => typedUnit(businessId, unit),
    add,
    setQuantity: (id: string, next: (quantity: number) => number) =>
      change((now) => ({ ...now, lines: withCount(now.lines, id, next, profile.id, nowMs()) })),
    removeLine: (id: string) => change((now) => ({ ...now, lines: now.lines.filter((line) => line.id !== id) })),
    customerName,
    setCustomerName: (name: string) => set({ customerName: name }),
    customerPhone,
    setCustomerPhone: (phone: string) => set({ customerPhone: phone }),
    terms,
    counted,
    concernsIn,
    keepsPlans: sellsOnInstalments(profile.id),
    setTerms: (changes: Partial<RegisterTerms>) => change((now) => ({ ...now, terms: { ...now.terms, ...changes } })),
    totals,
    create,
    preview,
    openPreview: () => setPreview({ receipt: last.current?.receipt ?? receiptOf(drawInvoice()), isNew: false }),
    closePreview: () => setPreview(undefined),
    sendOnWhatsApp,
    isSending: whatsApp.busy,
  };
}

export type Register = ReturnType<typeof useRegister>;
