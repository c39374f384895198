/** The people of the shop: attendance and pay, logins with their rights, who does what, and the staff directory. */
import { ActionIcon, Button } from "@mantine/core";
import { Plus } from "lucide-react";
import { useState } from "react";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { lazyPart } from "../../ui/kit/layers/lazyPart.tsx";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { type TabItem, Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { StaffPresenceMonitor } from "../../ui/staff/StaffPresenceMonitor.tsx";
import { type PayrollTab, StaffPayrollScreen } from "./payroll/StaffPayrollScreen.tsx";
import styles from "./Staff.module.css";

/**
 * The panel is a named export, so it is handed to lazyPart under the name default. The import sits
 * inside the function and runs when that is called, which keeps the panel's code out of this
 * screen's own imports.
 */
const StaffCredentialsPanel = lazyPart(async () => ({
  default: (await import("./logins/StaffCredentialsPanel.tsx")).StaffCredentialsPanel,
}));
const StaffDirectory = lazyPart(async () => ({
  default: (await import("./directory/StaffDirectory.tsx")).StaffDirectory,
}));

type StaffTab = PayrollTab | "logins" | "activity" | "directory";

const tabs: readonly TabItem<StaffTab>[] = [
  { value: "payroll", label: "Haziri" },
  { value: "salary", label: "Salary & advance" },
  { value: "payments", label: "Payments" },
  { value: "logins", label: "Logins" },
  { value: "activity", label: "Activity" },
  { value: "directory", label: "Directory" },
];

/**
 * Each part is on the page just while its tab is open, so whatever it keeps in its own state is
 * gone after a visit to another tab.
 */
export default function StaffManagerScreen({ businessId, shop, actor, openView }: ViewProps<"staff">) {
  const isNarrow = useNarrow();
  const [tab, setTab] = useState<StaffTab>("payroll");
  // A counter in place of a flag: the button sits up here and the form in StaffPayrollScreen, and
  // each press gives a new number, 1 and then 2, so a second press can be told from the first. A
  // flag would already be true.
  const [addSignal, setAddSignal] = useState(0);
  const businessName = shop.businessName || "My Business";
  // These three tabs share one StaffPayrollScreen, which stays mounted while the person moves
  // between them. The test also narrows tab to PayrollTab, the type that screen asks for.
  const isPayroll = tab === "payroll" || tab === "salary" || tab === "payments";
  // Made once and placed by width: among the page tools on a wide screen, in a row of its own
  // below them on a narrow one.
  const strip = <Tabs<StaffTab> items={tabs} value={tab} onChange={setTab} label="Staff" />;
  const add = () => setAddSignal(addSignal + 1);

  return (
    <>
      <PageTools>
        {!isNarrow && strip}
        {isPayroll &&
          (isNarrow ? (
            <ActionIcon aria-label="Add staff" onClick={add}>
              <Plus size={20} aria-hidden />
            </ActionIcon>
          ) : (
            <Button variant="subtle" color="gray" leftSection={<Plus size={18} aria-hidden />} onClick={add}>
              Add staff
            </Button>
          ))}
      </PageTools>
      {isNarrow && <div className={styles.tabs}>{strip}</div>}
      {isPayroll && (
        <StaffPayrollScreen businessId={businessId} businessName={businessName} tab={tab} openAddSignal={addSignal} />
      )}
      {tab === "logins" && <StaffCredentialsPanel businessId={businessId} businessName={businessName} />}
      {tab === "activity" && (
        <div className={styles.part}>
          <StaffPresenceMonitor businessId={businessId} />
        </div>
      )}
      {tab === "directory" && (
        <StaffDirectory
          businessId={businessId}
          userName={actor.name || "Administrator"}
          userRole={actor.roleCode || "OWNER"}
          onOpenTestRunner={() => openView("phase16-tester")}
        />
      )}
    </>
  );
}
