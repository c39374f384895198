/** What the owner's phone would show of the open shop, and the bill that is being rung up on it. */
import { useCallback, useEffect, useState } from "react";
import { branchEngine } from "../../engines/branches/index.ts";
import {
  MobileApiClient as client,
  createMobileSession,
  getMobileSession,
  MOBILE_DEMO_USER,
  type MobileApiResponse,
  type MobileDashboard,
  type MobileInvoice,
  type MobilePushNotification,
  type MobileSaleItem,
  type MobileSession,
} from "../../engines/companion/index.ts";
import type { RestaurantOrder } from "../../engines/partnerOrders/index.ts";
import type { Receivable } from "../../engines/receivables/index.ts";
import type { SalesInvoice } from "../../engines/sales/index.ts";
import type { PayMode } from "../../shared/bill.ts";
import { roundPaise } from "../../shared/money.ts";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import type { ViewActor } from "../../ui/page/view.ts";
import type { Customer } from "../../utils/customerEngine/types.ts";
import type { Product } from "../../utils/productCatalogEngine/index.ts";

export type Section = "home" | "bill" | "sales" | "products" | "customers" | "dues" | "orders" | "news";

interface Lists {
  dashboard?: MobileDashboard;
  sales: readonly SalesInvoice[];
  products: readonly Product[];
  customers: readonly Customer[];
  dues: readonly Receivable[];
  news: readonly MobilePushNotification[];
  orders: readonly RestaurantOrder[];
}

const nothing: Lists = { sales: [], products: [], customers: [], dues: [], news: [], orders: [] };

export type PhoneApp = ReturnType<typeof usePhoneApp>;

export function usePhoneApp(businessId: string, { id, name, email, mobile }: ViewActor) {
  const say = useToast();
  const [session, setSession] = useState<MobileSession>();
  const [lists, setLists] = useState(nothing);
  const [section, setSection] = useState<Section>("home");
  const [cart, setCart] = useState<readonly MobileSaleItem[]>([]);
  const [customerName, setCustomerName] = useState("");
  const [paymentMode, setPaymentMode] = useState<PayMode>("UPI");
  const [lastSale, setLastSale] = useState<MobileInvoice>();

  /** One call after the other; what is refused leaves the list as it was. */
  const load = useCallback(async () => {
    const take = async <Name extends keyof Lists>(name: Name, call: Promise<MobileApiResponse<Lists[Name]>>) => {
      const { success, data } = await call;
      if (success) setLists((now) => ({ ...now, [name]: data ?? nothing[name] }));
    };
    await take("dashboard", client.getDashboardSummary(businessId));
    await take("sales", client.getSales(businessId));
    await take("products", client.getProducts(businessId));
    await take("customers", client.getCustomers(businessId));
    await take("dues", client.getReceivables(businessId));
    await take("news", client.getNotifications(businessId));
    await take("orders", client.getRestaurantOrders(businessId));
  }, [businessId]);

  const { today } = useBusinessDay();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a phone's session ends after a day, and its figures are the day's
  useEffect(() => {
    const signIn = async () => {
      // The phone answers only for the shop that is signed in on it.
      const branchId = branchEngine.getDefaultBranch(businessId)?.branchId;
      await createMobileSession(businessId, branchId, { ...MOBILE_DEMO_USER, id, name, email, mobile });
      setSession(getMobileSession());
      await load();
    };
    void signIn();
  }, [businessId, id, name, email, mobile, load, today]);

  const setQuantity = (productId: string, quantity: number) =>
    setCart((now) =>
      now.flatMap((line) => {
        if (line.productId !== productId) return [line];
        const total = roundPaise(quantity * line.price * (1 + line.taxRate / 100));
        return quantity > 0 ? [{ ...line, quantity, total }] : [];
      }),
    );

  const add = (product: Product) => {
    const known = cart.find(({ productId }) => productId === product.id);
    if (known) setQuantity(product.id, known.quantity + 1);
    else setCart((now) => [...now, lineOf(product)]);
    say.success(`Added ${product.name} to Cart`);
  };

  const total = roundPaise(cart.reduce((sum, line) => sum + line.total, 0));

  const checkOut = async () => {
    if (cart.length === 0) return say.error("Cart is empty");
    const answer = await client.submitPosSale(businessId, {
      customerName,
      items: cart,
      subtotal: cart.reduce((sum, { price, quantity }) => sum + price * quantity, 0),
      taxTotal: cart.reduce((sum, { taxAmount, quantity }) => sum + taxAmount * quantity, 0),
      discountAmount: 0,
      discountType: "FIXED",
      grandTotal: total,
      paymentMode,
    });
    if (!answer.success) return say.error(`Checkout Failed: ${answer.error.message}`);
    say.success(`Sale Finalized: ${answer.data.invoiceNumber}`);
    setCart([]);
    setLastSale(answer.data);
    setSection("sales");
    await load();
  };

  const readNews = async (notificationId: string) => {
    await client.markNotificationRead(notificationId);
    await load();
  };

  return {
    session,
    lists,
    section,
    open: setSection,
    cart,
    total,
    add,
    setQuantity,
    customerName,
    setCustomerName,
    paymentMode,
    setPaymentMode,
    checkOut,
    lastSale,
    readNews,
  };
}

function lineOf({ id, name, sku, sellingPrice, taxConfig, unitCode }: Product): MobileSaleItem {
  const taxRate = taxConfig?.gstRate ?? 5;
  const taxAmount = (sellingPrice * taxRate) / 100;
  return {
    productId: id,
    productName: name,
    sku,
    price: sellingPrice,
    quantity: 1,
    taxRate,
    taxAmount,
    total: roundPaise(sellingPrice + taxAmount),
    unit: unitCode || "PCS",
  };
}
