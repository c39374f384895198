import { Bell } from "lucide-react";
import { getMobileDeviceInfo, getMobileHardwareState } from "../../engines/companion/index.ts";
import { dateTimeText } from "../../shared/days.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { SelfTest } from "../../ui/kit/layers/SelfTest.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { Bill } from "./Bill.tsx";
import styles from "./companion.module.css";
import { Customers, Dues, Home, News, Orders, Products, Sales } from "./sections.tsx";
import { type PhoneApp, type Section, usePhoneApp } from "./usePhoneApp.ts";

const sections: Record<Section, { label: string; Part: (props: { app: PhoneApp }) => React.ReactNode }> = {
  home: { label: "Home", Part: Home },
  bill: { label: "Bill", Part: Bill },
  sales: { label: "Sales", Part: Sales },
  products: { label: "Products", Part: Products },
  customers: { label: "Customers", Part: Customers },
  dues: { label: "Baaki", Part: Dues },
  orders: { label: "Orders", Part: Orders },
  news: { label: "Alerts", Part: News },
};

export default function AndroidMobileAppScreen({ businessId, shop, actor, openView }: ViewProps) {
  const app = usePhoneApp(businessId, actor);
  const { Part } = sections[app.section];
  const unread = app.lists.news.filter(({ isRead }) => !isRead).length;
  return (
    <div className={styles.page}>
      <PageTools>
        <SelfTest businessId={businessId} label="Verification" onClick={() => openView("phase19-tester")} />
      </PageTools>
      <section className={styles.phone} aria-label="Phone app">
        <header className={styles.head}>
          <h1>{shop.businessName}</h1>
          <button type="button" className={styles.bell} onClick={() => app.open("news")}>
            <Bell size={20} aria-hidden />
            <span>{unread > 0 ? `${unread} new` : "Alerts"}</span>
          </button>
        </header>
        <Tabs<Section>
          label="Phone app"
          items={Object.entries(sections).map(([value, { label }]) => ({ value: value as Section, label }))}
          value={app.section}
          onChange={app.open}
        />
        <div className={styles.body}>
          <Part app={app} />
        </div>
        <p className={styles.note}>
          Yeh app sirf dikhaya jaata hai: yahan bana bill kahin save nahi hota
          {isDemonstrationBusiness(businessId) &&
            ", aur jis figure ka hisaab nahi hai woh namoona hai, jaise cash, UPI aur stock value"}
          .
        </p>
      </section>
      <PlayedPhone app={app} />
    </div>
  );
}

function PlayedPhone({ app: { session } }: { app: PhoneApp }) {
  const { deviceModel, osVersion, appVersion, networkState, batteryLevel } = getMobileDeviceInfo();
  const { printerName, bluetoothPrinterConnected } = getMobileHardwareState();
  const facts = [
    ["Phone", deviceModel],
    ["System", osVersion],
    ["App", appVersion],
    ["Network", networkState === "ONLINE" ? "Online" : "Offline"],
    ["Battery", `${batteryLevel}%`],
    ["Printer", bluetoothPrinterConnected ? printerName : "Not connected"],
    ["Signed in", session?.user.name ?? "–"],
    ["Until", session ? dateTimeText(session.expiresAt) : "–"],
  ];
  return (
    <aside className={styles.aside} aria-label="The played phone">
      <dl>
        {facts.map(([name, value]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </aside>
  );
}
