/** The merchant's workspace, as it stands. */
import { usualLanguage as language, type SpecSection } from "./section.ts";

export const phase4bSpecSections: readonly SpecSection[] = [
  {
    id: 361,
    slug: "client-app-shell",
    title: "Client app shell",
    category: "Architecture",
    summary:
      "One shell holds menu, header, search and the open view for every trade and every role, and asks the server before it changes the business.",
    keyTakeaways: [
      "One shell for every group of the menu",
      "A switch of the business is checked by the server",
      "An empty shop shows empty states, no sample figures",
      "Roles are shown and not edited here",
    ],
    diagramType: "ClientAppShellLayout",
    promptSnippet:
      "Build one app shell that shows any registered view and guards each of them by the person's modules.",
    codeSnippet: `{
  method: "POST",
  path: "/api/v1/client/switch-business",
  guard: "tenant",
  handle: switchBusiness,
}`,
    language,
  },
  {
    id: 362,
    slug: "navigation-tree",
    title: "Navigation tree",
    category: "UI & Navigation",
    summary:
      "Menu, search and guards follow from one table of views. The sidebar folds to a rail, and phones get a bar at the bottom.",
    keyTakeaways: [
      "src/shared/views.ts names every view once",
      "A group opens where its view is open",
      "A view without a screen says that it is still to come",
    ],
    diagramType: "NavigationHierarchy",
    promptSnippet:
      "Build the sidebar from the table of views, folded on small screens and without entries that the person may not open.",
    codeSnippet: `
export const canAccessView = (viewId, modules, isAdmin) => {
  if (isAdmin) return true;
  const guard = getModuleForView(viewId);
  return guard === "PUBLIC" || modules.includes(guard);
};`,
    language,
  },
  {
    id: 363,
    slug: "business-switcher",
    title: "Business switcher",
    category: "Tenant Security",
    summary:
      "Whoever has one business works in it at once; whoever has several chooses, and the server checks the membership at every switch.",
    keyTakeaways: [
      "A single business is chosen by itself",
      "The list holds only the person's own businesses",
      "A membership that has ended is refused",
    ],
    diagramType: "BusinessSwitcherGuard",
    promptSnippet: "Build a business switcher that asks the server and keeps the old business until the answer is yes.",
    codeSnippet: `
const place = account.memberships.find(({ tenantId }) => tenantId === wanted);
if (!place) {
  refuse(403, "CROSS_TENANT_ACCESS_DENIED", "You are not a member of this shop.");
}`,
    language,
  },
  {
    id: 364,
    slug: "dashboard-overview",
    title: "Dashboard",
    category: "Dashboard",
    summary:
      "The first screen after sign-in: the day's sales on ink, the drawer, dues and expenses beside it, and the way to the next bill.",
    keyTakeaways: [
      "Figures come from the same calls as the reports",
      "Each figure leads to what it is made of",
      "A restaurant has a dashboard of its own",
    ],
    diagramType: "ClientDashboardOverview",
    promptSnippet: "Build a dashboard that shows one day in one strip and opens the records behind each figure.",
    codeSnippet: `
<StatStrip label="The day's figures">
  <InkStat label="Sales" amount={figures.todaySales} />
  <StatCard label="Galla" value={formatInr(figures.netCashBalance)} />
  <StatCard label="Kharcha" value={formatInr(figures.todayExpenses)} />
</StatStrip>`,
    language,
  },
  {
    id: 365,
    slug: "profile-and-settings",
    title: "Profile and settings",
    category: "Profile & Settings",
    summary:
      "A person changes name, photo and password, sees the own role, and finds the business settings of phase 4A one step away.",
    keyTakeaways: [
      "Name, photo and password belong to the person",
      "The role is given by the owner and only shown",
      "Business settings are for admins",
    ],
    diagramType: "ProfileAndSettingsManager",
    promptSnippet: "Build a profile page with name, photo and password, and show the role without a way to change it.",
    codeSnippet: `
<section>
  <h1>{actor.name}</h1>
  <p>{actor.roleCode}</p>
  <button type="button">Change password</button>
</section>`,
    language,
  },
];
