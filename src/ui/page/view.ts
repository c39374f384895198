/** What every view of the app shell is given, and how an area offers its views, pages and background work. */
import type { ComponentType } from "react";
import type { IndustryType } from "../../config/industryRegistry/index.ts";
import type { StaffAccessLevel, StaffModuleKey } from "../../shared/staffModules.ts";
import type { OpenedWith, ViewId } from "../../shared/views.ts";
import type { AuthSession } from "../../utils/apiBase.ts";
import type { BusinessProfile } from "../../utils/onboardingEngine/index.ts";

/** Who is signed in; a screen hands this on to its engine, so that the books name the right person. */
export interface ViewActor {
  id: string;
  name: string;
  email: string;
  mobile: string;
  photoUrl: string;
  /** The session's role code, such as `OWNER` or `STAFF_CASHIER`. */
  roleCode: string;
  /** What the back-office engines ask for: whoever may open a view may work in it. */
  role: "CLIENT_ADMIN";
  isAdmin: boolean;
  allowedModules: readonly StaffModuleKey[];
}

/** Opens another view, or tells the open one something: `openView("sales-pos", { tableId })`. */
export type OpenView = <View extends ViewId>(view: View, openWith?: OpenedWith<View>) => void;

export interface ViewProps<View extends ViewId = ViewId> {
  businessId: string;
  /** The shop with its names, contacts, tax and invoice settings. */
  shop: BusinessProfile;
  industry: IndustryType;
  /** Names the shop in public addresses, such as those of its table menus. */
  tenantSlug: string;
  actor: ViewActor;
  openView: OpenView;
  goBack(): void;
  /** What `openView` was told; `ViewParameters` in `src/shared/views.ts` names what a view understands. */
  openedWith: OpenedWith<View>;
  /** Set while the view lies over another one, such as the WhatsApp drawer. */
  onClose?(): void;
}

/** One view as its area offers it; the screen's code is fetched when it is first opened. */
export interface ViewDefinition<View extends ViewId = ViewId> {
  load(): Promise<{ default: ComponentType<ViewProps<View>> }>;
  /**
   * The screen draws the `PageBar` itself, because a panel of its own stands beside it. Every other view gets the bar
   * from the shell and puts its tools there with `PageTools`.
   */
  drawsPageBar?: true;
  /** The screen itself says when a guest has ordered at a table; elsewhere the shell does. */
  saysGuestOrders?: true;
  /** The screen stands before the bills of years are there; what needs them it draws later (`useBooksOpen`). */
  opensEarly?: true;
  /** Two areas may offer one view: a definition whose condition holds goes before one without a condition. */
  when?(shop: { industry: IndustryType; staffRoleKind: StaffAccessLevel | "OWNER" }): boolean;
}

/** An area's table, kept in `src/screens/<area>/views.ts` and joined by the shell. */
export type AreaViews = { readonly [View in ViewId]?: ViewDefinition<View> };

/** The screens that the shell or the address opens outside the view switch, each with props of its own. */
export interface PageProps {
  legal: { route: string; onNavigate(path: string): void; onLaunchMerchantApp(): void };
  "super-admin": Record<never, never>;
  "staff-login": {
    onAuthenticated(session: AuthSession): void;
    onBackToWebsite(): void;
    /** Asks for the Admin PIN or the owner's sign-in before it leaves the staff session. */
    onBackToAdmin?(): void;
  };
  landing: {
    onLaunchMerchantApp(): void;
    /** The sign-in dialog, fetched when somebody asks for it. Without it the app asks itself. */
    loadSignIn?: (() => Promise<{ default: ComponentType<PageProps["sign-in"]> }>) | undefined;
    /** Where questions are taken; without it the page's own enquiry form takes them. */
    onNavigateContact?(): void;
  };
  /** Shows real screens beside its texts: a view of a demonstration shop, or that shop's whole app. */
  developer: { onExitDev(): void; DemoScreen: ComponentType<{ view?: string }>; Phase4aSuite: ComponentType };
  "phase4a-tester": Record<never, never>;
  "sign-in": {
    /** A page of its own, or a dialog over the present one. */
    mode: "fullscreen" | "modal";
    /** Only for the dialog: while it is closed it asks the server for nothing. */
    isOpen?: boolean;
    /** What the visitor has already typed elsewhere. */
    prefill?: SignInPrefill | undefined;
    onClose?(): void;
    onAuthenticated(session: AuthSession): void;
    onBackToWebsite?(): void;
    /** Where it does not lead to the website. */
    backLabel?: string;
  };
  "shop-setup": {
    authSession: AuthSession;
    onCompleted(session: AuthSession): void;
    onSwitchToLogin(): void;
  };
  /** The billing dialog behind F2. */
  "quick-bill": { businessId: string; isOpen: boolean; onClose(): void };
}

export interface SignInPrefill {
  phone?: string;
  ownerName?: string;
  businessName?: string;
  /** The code of the trade that was looked at before. */
  businessCategory?: string | undefined;
}

export type PageId = keyof PageProps;

/** An area's pages, kept in `src/screens/<area>/pages.ts`. */
export type AreaPages = {
  readonly [Page in PageId]?: { load(): Promise<{ default: ComponentType<PageProps[Page]> }> };
};

/**
 * Work that an area does for the open shop while the shell stands, such as reconnecting the printer.
 * Kept in `src/screens/<area>/background.ts`; fetched after the first screen. What it answers stops it.
 */
export type ShopWork = (shop: { businessId: string; industry: IndustryType }) => undefined | (() => void);
