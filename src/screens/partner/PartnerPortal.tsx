/**
 * The partner portal: one outlet at a time, its kitchen, orders and menu, and what the platform knows of it. It is a world
 * of its own beside the counter, and says so at its foot.
 */

import { ActionIcon, Button, Menu } from "@mantine/core";
import { ChevronDown, Ellipsis, LogIn, LogOut, Plus, Store } from "lucide-react";
import { type ComponentType, useState } from "react";
import { type RestaurantPartnerProfile, restaurantEngine } from "../../engines/partner/index.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { LeaveQuestion } from "../../ui/kit/layers/LeaveQuestion.tsx";
import { lazyLayer, lazyPart } from "../../ui/kit/layers/lazyPart.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import styles from "./partner.module.css";
import { type PartnerTabProps, partnerActor, usePartner } from "./usePartner.ts";
import { useTypedFields } from "./useTypedFields.ts";

/**
 * These keys tie several places together: the bar in `tabs`, the `switch` in `TabContent`, the
 * notes at the foot, and the sets behind `forms` and `isBoard`. The compiler does not notice a key
 * left out of `tabs`, which would leave it without a place in the bar.
 */
type TabKey =
  "KITCHEN" | "ORDERS" | "MENU" | "OVERVIEW" | "PROFILE" | "GST_BANK" | "HOURS" | "KYC" | "AUDIT" | "ONBOARDING";

/**
 * The label serves twice: in the bar, and as the accessible name of the panel below it.
 */
const tabs: { value: TabKey; label: string }[] = [
  { value: "KITCHEN", label: "Kitchen Display (KDS)" },
  { value: "ORDERS", label: "Live Orders & Billing" },
  { value: "MENU", label: "Menu & Catalog" },
  { value: "OVERVIEW", label: "Overview & Stats" },
  { value: "PROFILE", label: "Restaurant Profile" },
  { value: "GST_BANK", label: "GST & Bank Settlement" },
  { value: "HOURS", label: "Operating Schedule" },
  { value: "KYC", label: "KYC & Licenses" },
  { value: "AUDIT", label: "Audit Trail Logs" },
  { value: "ONBOARDING", label: "9-Step Wizard" },
];

/**
 * These stand outside the component on purpose. Made anew at each drawing, they would be new
 * component types to React, which would unmount the open tab and lose its state.
 */
const OrdersTab = lazyPart(() => import("./orders/OrdersTab.tsx"));
const MenuTab = lazyPart(() => import("./menu/MenuTab.tsx"));
const KitchenTab = lazyPart(() => import("./kitchen/KitchenTab.tsx"));
const PartnerOverview = lazyPart(() => import("./outlet/PartnerOverview.tsx"));
const PartnerProfileForm = lazyPart(() => import("./outlet/PartnerProfileForm.tsx"));
const PartnerGstBankForm = lazyPart(() => import("./outlet/PartnerGstBankForm.tsx"));
const PartnerBusinessHoursForm = lazyPart(() => import("./outlet/PartnerBusinessHoursForm.tsx"));
const PartnerKycDocuments = lazyPart(() => import("./outlet/PartnerKycDocuments.tsx"));
const PartnerAuditTrail = lazyPart(() => import("./outlet/PartnerAuditTrail.tsx"));
const PartnerOnboardingWizard = lazyPart(() => import("./outlet/PartnerOnboardingWizard.tsx"));
/**
 * A layer over the portal and not a tab, mounted while `isSigningIn` is set.
 */
const PartnerAuthScreen = lazyLayer(() => import("./signIn/PartnerAuthScreen.tsx"));

interface TesterProps {
  businessId: string;
  restaurantId: string;
  onClose(): void;
}
/** The menu names each suite with the number of its cases. */
const testers = {
  "Phase 11D (55 Tests)": lazyLayer<TesterProps>(() => import("./suites/Phase11dTester.tsx")),
  "Phase 11C (57 Tests)": lazyLayer<TesterProps>(() => import("./suites/Phase11cTester.tsx")),
  "Phase 11B (37 Tests)": lazyLayer<TesterProps>(() => import("./suites/Phase11bTester.tsx")),
  "Phase 11A (43 Tests)": lazyLayer<TesterProps>(async () => ({
    default: (await import("./suites/Phase11aTester.tsx")).Phase11aTester,
  })),
} satisfies Record<string, ComponentType<TesterProps>>;
/**
 * Taken from the keys of `testers`, which `satisfies` checks without widening them to plain
 * strings. Renaming a suite, say after its number of cases changes, is thus an error at the calls
 * in `TabContent` until they follow.
 */
type TesterName = keyof typeof testers;

/** What this portal does not do, where somebody might count on it. */
const notes: Partial<Record<TabKey, string>> = {
  GST_BANK: "Nobody checks these numbers, and no money is paid out.",
  KYC: "Only names and numbers are noted; no file is sent.",
};
/**
 * Stands at the foot of tabs that have no entry in `notes`; narrow screens get the shorter wording
 * below.
 */
const usualNote = "Partner orders stand in no day's takings, and only a backup takes them off this device.";
const shortNote = "In no day's takings, and only on this device.";

/**
 * Holds what is open: the tab, a tab waiting for an answer, the sign-in layer and the test suite.
 * Outlet and session come from `usePartner`. Without a profile there is no bar and no outlet menu,
 * only the invitation to register one; signing in and the suites stay within reach either way.
 */
export default function PartnerPortal({ businessId: shopId }: ViewProps<"restaurant-partner">) {
  const isNarrow = useNarrow();
  const { session, businessId, outlets, profile, choose } = usePartner(shopId);
  const [tab, setTab] = useState<TabKey>("KITCHEN");
  // The tab that was pressed while unsaved typing stood in the way; while it is set,
  // `LeaveQuestion` is shown.
  const [asked, setAsked] = useState<TabKey>();
  const typed = useTypedFields(profile);
  // Turns without asking. What was typed is forgotten first, or the next turn would still count
  // fields that are no longer there; clearing `asked` closes the question if it was this that led
  // here.
  const show = (next: TabKey) => {
    typed.forget();
    setAsked(undefined);
    setTab(next);
  };
  // The way to turn for a press on the bar or on the outlet's status. Say much is typed under
  // "PROFILE" and "MENU" is pressed: `asked` becomes "MENU" and the form stays mounted. Leaving
  // then calls `show("MENU")`; staying clears `asked` and the typing is untouched. Tabs outside
  // `forms` turn at once.
  const turnTo = (next: TabKey) => (forms.has(tab) && typed.isMuchTyped() ? setAsked(next) : show(next));
  // One value for two things: whether the layer is open, and in which mode it starts.
  const [isSigningIn, setSigningIn] = useState<"LOGIN" | "SIGNUP">();
  const [tester, setTester] = useState<TesterName>();
  // Undefined until a suite is picked. The capital letter is needed, since JSX reads a lower-case
  // name as an HTML tag.
  const Tester = tester && testers[tester];

  // The panel is keyed by the outlet's id, so choosing another outlet mounts the tab anew and no
  // field keeps a value of the one before. `onInput` sits on the panel because input events
  // bubble: one handler hears the fields of whichever tab is open. Signing in and out stands in
  // the bar on wide screens and moves into the "More" menu on narrow ones.
  return (
    <div className={styles.portal}>
      <PageTools>
        {profile && (
          <OutletChoice
            outlets={outlets}
            profile={profile}
            onChoose={choose}
            onStatus={() => turnTo("OVERVIEW")}
            onRegister={() => setSigningIn("SIGNUP")}
          />
        )}
        {!isNarrow &&
          (session ? (
            <>
              <span className={styles.who}>
                <b>{session.user.name}</b> {roleWord(session.user.role)}
              </span>
              <ActionIcon
                variant="subtle"
                color="gray"
                size={44}
                aria-label="Sign out of Partner Portal"
                title="Sign out of Partner Portal"
                onClick={restaurantEngine.logoutRestaurantPartner}
              >
                <LogOut size={18} aria-hidden />
              </ActionIcon>
            </>
          ) : (
            <Button
              variant="subtle"
              color="gray"
              leftSection={<LogIn size={18} aria-hidden />}
              onClick={() => setSigningIn("LOGIN")}
            >
              Partner Login / Sign Up
            </Button>
          ))}
        <Menu position="bottom-end">
          <Menu.Target>
            <ActionIcon variant="subtle" color="gray" size={44} aria-label="More">
              <Ellipsis size={20} aria-hidden />
            </ActionIcon>
          </Menu.Target>
          <Menu.Dropdown>
            {isNarrow &&
              (session ? (
                <Menu.Item onClick={restaurantEngine.logoutRestaurantPartner}>
                  Sign out {session.user.name} ({roleWord(session.user.role)})
                </Menu.Item>
              ) : (
                <Menu.Item onClick={() => setSigningIn("LOGIN")}>Partner Login / Sign Up</Menu.Item>
              ))}
            {(Object.keys(testers) as TesterName[]).map((name) => (
              <Menu.Item key={name} onClick={() => setTester(name)}>
                {name}
              </Menu.Item>
            ))}
          </Menu.Dropdown>
        </Menu>
      </PageTools>

      {profile ? (
        <>
          <Tabs<TabKey> items={tabs} value={tab} onChange={turnTo} label="Partner portal" />
          <div
            key={profile.id}
            className={styles.tab}
            role="tabpanel"
            aria-label={tabs.find(({ value }) => value === tab)?.label}
            // Arrow keys scroll what holds nothing to press.
            tabIndex={isBoard(tab) ? undefined : 0}
            data-board={isBoard(tab) || undefined}
            onInput={typed.onInput}
          >
            <TabContent tab={tab} profile={profile} session={session} onTab={show} onTest={setTester} />
          </div>
          <p className={styles.foot}>{notes[tab] ?? (isNarrow ? shortNote : usualNote)}</p>
        </>
      ) : (
        <div className={styles.tab}>
          <PortalTitle businessId={shopId} />
          <EmptyText
            icon={<Store size={24} />}
            hint="Create and onboard your restaurant outlet to start receiving enterprise orders, managing kitchen operational shifts, and setting up compliant tax billing."
            actionLabel="Start Restaurant Onboarding"
            onAction={() => setSigningIn("SIGNUP")}
          >
            No Restaurant Profile Registered
          </EmptyText>
        </div>
      )}

      {isSigningIn && (
        <PartnerAuthScreen
          businessId={shopId}
          initialMode={isSigningIn}
          onSignedIn={({ restaurant }) => {
            choose(restaurant.id);
            // A draft outlet goes straight to the wizard; with another status the tab stays as it
            // was. It calls `show`, not `turnTo`, so no question comes up after signing in.
            if (restaurant.approvalStatus === "DRAFT") show("ONBOARDING");
          }}
          onClose={() => setSigningIn(undefined)}
        />
      )}
      {asked && <LeaveQuestion onLeave={() => show(asked)} onStay={() => setAsked(undefined)} />}
      {Tester && (
        <Tester
          businessId={profile?.businessId ?? businessId}
          restaurantId={profile?.id ?? ""}
          onClose={() => setTester(undefined)}
        />
      )}
    </div>
  );
}

/** What is typed there is kept by a button only. */
const forms = new Set<TabKey>(["PROFILE", "GST_BANK", "HOURS", "ONBOARDING"]);

/** Their columns scroll by themselves. */
const isBoard = (tab: TabKey): boolean => tab === "KITCHEN" || tab === "ORDERS" || tab === "MENU";

/**
 * Makes a stored role readable: "RESTAURANT_OWNER" loses its prefix, becomes "owner" and ends as
 * "Owner". A role without the prefix just has its case changed, and an empty one stays empty, as
 * `charAt(0)` then gives an empty string.
 */
const roleWord = (role: string): string => {
  const word = role.replace("RESTAURANT_", "").toLowerCase();
  return word.charAt(0).toUpperCase() + word.slice(1);
};

/**
 * Used at two places: above the invitation when there is no outlet, and handed to
 * `PartnerOverview` as its title. The badge is for demonstration businesses; for others the value
 * is `false`, which React does not draw.
 */
const PortalTitle = ({ businessId }: { businessId: string }) => (
  <PageTitle
    title="Tolvenu Restaurant Partner"
    badge={isDemonstrationBusiness(businessId) && <StateBadge>Phase 11A Enterprise</StateBadge>}
    line="Restaurant Onboarding, Profile & KYC Verification Gateway"
  />
);

/**
 * What is pressed goes up through these three; the component changes nothing by itself. `onStatus`
 * leads to `turnTo` in the portal, so pressing the status can bring up the question about unsaved
 * typing.
 */
interface OutletChoiceProps {
  outlets: readonly RestaurantPartnerProfile[];
  profile: RestaurantPartnerProfile;
  onChoose(id: string): void;
  onStatus(): void;
  onRegister(): void;
}

/**
 * Names the outlet in hand and lists those to choose from. "India" stands in for a city that is
 * missing or empty, which is why it is `||` and not `??`. A narrow screen leaves out the city and
 * the approval badge, but the button's label for screen readers still says both states. Approval
 * is shown as a badge only while it is something other than "APPROVED".
 */
function OutletChoice({ outlets, profile, onChoose, onStatus, onRegister }: OutletChoiceProps) {
  const isNarrow = useNarrow();
  const { restaurantName, address, operationalStatus, approvalStatus } = profile;
  // "OPEN" is the one status shown in green; whatever else the outlet reports is red. The tone is
  // set here because `toneOf`, made for the consoles, counts "OPEN" as red.
  const isOpen = operationalStatus === "OPEN";
  return (
    <div className={styles.outlet}>
      <Menu position="bottom-start">
        <Menu.Target>
          <Button
            variant="subtle"
            color="gray"
            px="xs"
            className={styles.choice}
            rightSection={<ChevronDown size={18} aria-hidden />}
            aria-label={`Selected Outlet: ${restaurantName}`}
          >
            {isNarrow ? restaurantName : `${restaurantName} (${address.city || "India"})`}
          </Button>
        </Menu.Target>
        <Menu.Dropdown>
          {outlets.map((outlet) => (
            <Menu.Item
              key={outlet.id}
              aria-current={outlet.id === profile.id || undefined}
              onClick={() => onChoose(outlet.id)}
            >
              {outlet.restaurantName} ({outlet.address.city || "India"}) — [{outlet.approvalStatus}]
            </Menu.Item>
          ))}
          <Menu.Divider />
          <Menu.Item leftSection={<Plus size={18} aria-hidden />} onClick={onRegister}>
            Register New Restaurant
          </Menu.Item>
        </Menu.Dropdown>
      </Menu>
      <button
        type="button"
        className={styles.state}
        aria-label={`Restaurant Operational Status: ${operationalStatus} ${approvalStatus}`}
        onClick={onStatus}
      >
        <StateBadge tone={isOpen ? "green" : "red"}>{operationalStatus}</StateBadge>{" "}
        {approvalStatus !== "APPROVED" && !isNarrow && <StateBadge>{approvalStatus}</StateBadge>}
      </button>
    </div>
  );
}

/**
 * `onOpenTestRunner` is taken out because it differs from tab to tab: `TabContent` makes it itself
 * out of `onTest`.
 */
interface TabContentProps extends Omit<PartnerTabProps, "onOpenTestRunner"> {
  tab: TabKey;
  onTab(tab: TabKey): void;
  onTest(name: TesterName): void;
}

/**
 * Picks the content for the key. Kitchen, orders and menu get the session itself and a way to open
 * their own suite; the forms, the overview and the documents get a ready `actor` instead, and the
 * audit trail needs neither.
 */
function TabContent({ tab, profile, session, onTab, onTest }: TabContentProps) {
  const given = { profile, session };
  const { ownerEmail: email, ownerName: name } = profile;
  // The owner named in the outlet's profile is handed over beside the session, so that there is a
  // name and an address to act under.
  const actor = partnerActor(session, { id: "usr_partner_01", email, name, role: "OWNER" });
  // All ten keys have a case and there is no default, so a key added to `TabKey` needs its case
  // here or its panel would be empty.
  switch (tab) {
    case "KITCHEN":
      return <KitchenTab {...given} onOpenTestRunner={() => onTest("Phase 11D (55 Tests)")} />;
    case "ORDERS":
      return <OrdersTab {...given} onOpenTestRunner={() => onTest("Phase 11C (57 Tests)")} />;
    case "MENU":
      return <MenuTab {...given} onOpenTestRunner={() => onTest("Phase 11B (37 Tests)")} />;
    case "OVERVIEW":
      return (
        <PartnerOverview profile={profile} actor={actor} title={<PortalTitle businessId={profile.businessId} />} />
      );
    case "PROFILE":
      return <PartnerProfileForm profile={profile} actor={actor} />;
    case "GST_BANK":
      return <PartnerGstBankForm profile={profile} actor={actor} />;
    case "HOURS":
      return <PartnerBusinessHoursForm profile={profile} actor={actor} />;
    case "KYC":
      return <PartnerKycDocuments profile={profile} actor={actor} />;
    case "AUDIT":
      return <PartnerAuditTrail profile={profile} />;
    // Finishing the wizard leads to the overview. `onTab` is the portal's `show`, so what was
    // typed in the wizard is forgotten and no question about leaving appears.
    case "ONBOARDING":
      return <PartnerOnboardingWizard profile={profile} actor={actor} onComplete={() => onTab("OVERVIEW")} />;
  }
}
