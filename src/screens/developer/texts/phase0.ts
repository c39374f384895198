/** What the product is, and how the system that stands works. */

import type { SpecSection } from "./section.ts";

/**
 * Ids run from 1 to 11 without a gap, and each is repeated by hand in the title, the "SECTION n"
 * of promptSnippet and the headings of content, so moving a section means changing all of them.
 * Content is a template string that begins with a line break and must stay at the left edge, since
 * indentation would become part of the text. Fences inside it are written with escaped backticks,
 * as plain ones would end the string. In promptSnippet, "\n" gives real line breaks. Sections 1, 3
 * and 7 name a diagram; the others leave diagramType out.
 */
export const phase0SpecSections: readonly SpecSection[] = [
  {
    id: 1,
    slug: "product-vision",
    title: "1. Product vision and the chain of a sale",
    category: "Foundation",
    summary:
      "A counter that bills in seconds and keeps the books by itself: one sale updates stock, khata, drawer, profit and reports together.",
    keyTakeaways: [
      "Billing, khata, drawer and stock are one system",
      "A sale is written once and read everywhere",
      "The counter works without a network",
      "Money is right to the paisa",
    ],
    diagramType: "transaction_cascade",
    promptSnippet:
      "SECTION 1: PRODUCT VISION\nSale -> invoice -> stock -> customer ledger -> payment -> cash or bank book -> revenue -> cost of goods -> profit and loss -> reports\nRULE: ONE SALE UPDATES EVERY RELATED RECORD, OR NONE.",
    content: `
# 1. PRODUCT VISION AND THE CHAIN OF A SALE

### 1.1 What it is for

Small shops and restaurants lose money in the gaps between notebooks: the bill book knows nothing of the khata, the khata nothing of the drawer. Here one program keeps all of them, for many businesses on one platform.

- Fast counter: a tap on an item, a tap on the payment, and the bill is saved and printed.
- Udhaar that is never forgotten: credit on a bill stands in the buyer's khata at once.
- Books by themselves: nobody posts anything by hand in the evening.

> One sale updates every related record in a fixed order, or nothing at all.

### 1.2 The chain, walked through with one sale

Ravi buys rice for ₹500 and pays ₹300 in cash. The rest he owes.

- Sale and invoice: the bill gets its number and its lines with the buying price of the day.
- Stock: the rice leaves the shelf.
- Customer ledger: ₹200 stand in Ravi's khata.
- Payment and cash book: ₹300 lie in the drawer (galla).
- Revenue and cost of goods: the sale counts with what the rice had cost.
- Profit and loss, reports: they are sums over these books. Nothing is copied into them, so they can't disagree.

Quick bills of the counter are booked in src/utils/dukanStoreEngine/bills.ts, bills of the back office in src/engines/sales.`,
  },
  {
    id: 2,
    slug: "businesses-served",
    title: "2. Businesses served by one core",
    category: "Foundation",
    summary:
      "Which trades the system serves, and how the core stays the same for all of them while each trade gets its own words, units and screens.",
    keyTakeaways: [
      "One core for every trade",
      "A trade is a profile, not a fork of the code",
      "Serial numbers, variants and expiry dates are extra fields",
    ],
    promptSnippet:
      "SECTION 2: BUSINESSES SERVED\nGrocery, garments, mobile phones, electrical goods, hardware, bakeries, restaurants, wholesalers, general stores\nRULE: THE CORE KNOWS NO TRADE.",
    content: `
# 2. BUSINESSES SERVED BY ONE CORE

### 2.1 The trades

- Grocery and general stores: loose goods, barcodes, udhaar.
- Garments and footwear: sizes and colours.
- Mobile phones and electrical goods: serial numbers, repairs, instalments.
- Hardware: lengths, weights and contractors' khatas.
- Bakeries and sweets: trays, kilos and festival orders.
- Restaurants: tables, kitchen tickets, guests who order by QR.
- Wholesalers: credit terms and bulk prices.

### 2.2 How one core serves them

The engines for bills, stock and khata know no trade. A trade is a profile in src/config/industryRegistry: its words, units, categories and the parts of the menu that it needs. What only one trade writes down, such as a serial number or an expiry date, is an extra field of the record.

- A new trade is a new profile, and no engine changes.
- A restaurant has a book of its own beside the counter's, in src/utils/restaurantOmniEngine, because several devices write in it at once.
- The shell asks for the trade when it chooses a screen: a view may have one screen for restaurants and one for everybody else ("when" in an area's views.ts).

A shop may change its trade in the settings. Its bills and khatas stay as they are, since none of them depends on it.`,
  },
  {
    id: 3,
    slug: "platform-tiers",
    title: "3. Platform tiers",
    category: "Architecture",
    summary:
      "The six tiers from the public website to the database, what each is for, and why every client speaks to one API with one database behind it.",
    keyTakeaways: [
      "Six tiers, one API, one database",
      "No client reaches the database directly",
      "The counter goes on when the API can't be reached",
    ],
    diagramType: "tenant_architecture",
    promptSnippet:
      "SECTION 3: PLATFORM TIERS\nWebsite, client app, Android app, admin panel, API service, central database\nRULE: WEB AND MOBILE SHARE ONE API AND ONE DATABASE.",
    content: `
# 3. PLATFORM TIERS

### 3.1 The tiers

\`\`\`
  Public website    Client app    Android app    Admin panel
        |               |              |              |
        +---------------+------+-------+--------------+
                               |
                          API service
                               |
                        Central database
\`\`\`

- Public website: tells shopkeepers what the system does, and shows legal texts.
- Client app: the merchant's page. It also runs inside the Windows program for counter PCs.
- Android app: a demonstration inside the page so far. Nothing of it leaves the page.
- Admin panel: the operator's console over all shops.
- API service: one HTTP service for many shops, started by server.ts.
- Central database: PostgreSQL, inside the process or as a server of its own.

### 3.2 What follows from it

All clients use the same routes and the same rules, and a shop sees the same books on every device that shares them. No client ever speaks SQL.

- Offline: the client app keeps its working books in the browser. Bills of a shop's counter stay on the device that made them; a backup takes them to another one. Only restaurants share their books between devices.
- More servers: they need the same database and the same secrets, and any balancer in front.`,
  },
  {
    id: 4,
    slug: "multi-tenant-model",
    title: "4. Multi-tenant model",
    category: "Architecture",
    summary:
      "How many shops live in one database without ever seeing each other: the shop's id in every table, a session on every request, a check before every answer.",
    keyTakeaways: [
      "Every business table carries the shop's id",
      "A session names the person, the server finds the shop",
      "An id sent by a client is checked, never believed",
      "One person may belong to several shops",
    ],
    promptSnippet:
      "SECTION 4: MULTI-TENANT MODEL\nTenant id in every business table, indexed first; session token on every request; server binds each query to the tenant\nRULE: NO QUERY WITHOUT A TENANT.",
    content: `
# 4. MULTI-TENANT MODEL

### 4.1 Whose record it is

Every table that belongs to shops has the shop's id as the first part of its keys. A query names the shop first, and its cost does not grow with the number of other shops.

\`\`\`
  Platform
    +-- Sharma Stores      bills, khata, stock, staff
    +-- Swad Restaurant    tables, tickets, bills, staff
    +-- Balaji Mobiles     bills, instalments, staff
\`\`\`

### 4.2 Who is asking

- The token: sign-in gives a random token. The database keeps only its hash, in the table "session".
- The shop: the request may name one of the person's shops (x-tenant-id). The server looks whether he belongs to it, each time anew.
- The refusal: whoever is no member gets 403 and the code CROSS_TENANT_ACCESS_DENIED.

This happens in src/server/accounts/guards.ts, before any handler runs. A paused member or a changed role therefore counts from the next request on.

In the page each book is a document per business. Its key holds the business id, so that two shops on one device never mix.`,
  },
  {
    id: 5,
    slug: "map-of-the-code",
    title: "5. Map of the code",
    category: "How it stands",
    summary:
      "Where each kind of code lives and what it may import, with the first file to open for a screen, an engine, a route or a table.",
    keyTakeaways: [
      "Imports point one way, and the linter holds it",
      "A new view, book or route is found by its file name",
      "CONTRIBUTING.md says how to add each kind of thing",
    ],
    promptSnippet:
      "SECTION 5: MAP OF THE CODE\nscreens -> ui, engines -> utils -> shared; server -> db, utils -> shared",
    content: `
# 5. MAP OF THE CODE

### 5.1 The folders

\`\`\`
  server.ts       starts the one HTTP service
  desktop/        the Windows program around the page
  src/shared/     words and rules without state: money, days, phones, views
  src/utils/      engines that run in page and server
  src/engines/    engines that only the page runs, a folder for each area
  src/ui/         what two screens need; kit/ knows no engine
  src/screens/    the screens, a folder for each area
  src/server/     routes, guards, services
  src/db/         schema, client, migrations
  tests/          journeys through the running system
\`\`\`

### 5.2 Where to begin

- A screen: src/shared/views.ts names every view, and its "menu" field gives it an entry in the menu, whose icon stands in src/screens/shell/sidebar/menu.ts. The area's views.ts says which file draws it.
- A rule about money or days: src/shared/money.ts and src/shared/days.ts.
- What a shop writes down: files called books.ts or ...Book.ts. Backup, restore and reset find them by that name.
- A route: src/server/routes/index.ts joins the tables of all areas.
- A table of the database: src/db/schema.ts. After a change run "npm run migration".

No area of screens imports another one, and the page's code never reaches the server. "npm run lint" refuses both.`,
  },
  {
    id: 6,
    slug: "void-and-correction",
    title: "6. Voided and corrected bills",
    category: "How it stands",
    summary:
      "What happens when a bill is voided, deleted, restored or changed: where the goods, the credit and the cash go, and on which day it counts.",
    keyTakeaways: [
      "A voided bill gives its goods back to the counter's shelf",
      "Its credit leaves the buyer's khata",
      "A day that is over keeps what it showed",
      "Voiding wants a reason",
    ],
    promptSnippet:
      "SECTION 6: VOIDS\nvoid -> goods back on the shelf, credit out of the khata, difference counts today",
    content: `
# 6. VOIDED AND CORRECTED BILLS

### 6.1 Where everything goes back to

- Goods: a voided bill gives its stock back to the counter's own shelf, that is, to the stock item that the bill had taken it from. voidQuickBill in src/utils/dukanStoreEngine/bills.ts does it in the same step that marks the bill.
- Credit: what the buyer owed for it leaves his khata.
- Cash: money of a bill from an earlier day is paid out of today's drawer.
- A restaurant's bill: the plates return to the dish (src/utils/restaurantOmniEngine/corrections.ts).
- A deleted bill goes to the recycle bin and can be restored, with all its effects.

### 6.2 On which day it counts

A day that is over keeps what it showed. Whoever voids yesterday's bill changes today: the book notes what the bill counted before and after (lateChanges), and today gets the difference. So a closing report that was printed stays true.

Voiding without a reason is refused. The bill stays in the register with the reason, the person and the time.`,
  },
  {
    id: 7,
    slug: "who-may-call-a-route",
    title: "7. Who may call a route",
    category: "How it stands",
    summary:
      "Each route names its guard in one table, and the guard decides. A test calls every route as everybody who might try.",
    keyTakeaways: [
      "The guard stands beside the path",
      "Only handlers about the own account ask for a role once more",
      "The test of all guards finds a forgotten one",
    ],
    diagramType: "backend_pipeline",
    promptSnippet:
      "SECTION 7: GUARDS\npublic, session, tenant, modules, payroll, managers, admins, owner, operators, platform, releases",
    content: `
# 7. WHO MAY CALL A ROUTE

### 7.1 Read it in the table

Look for the path in src/server/routes. Each entry holds method, path, guard and handler. The guards are:

- public: anybody.
- session: any signed-in person.
- tenant: a member of the shop.
- { modules: [...] }: a member to whom the owner opened one of these modules. Admins have all of them.
- payroll, managers, admins, owner: fewer and fewer people of the shop.
- operators, platform, releases: the platform's own people and build machines.

### 7.2 Why it can be trusted

admit() in src/server/http/admit.ts runs the guard before the body is read. src/server/routes/guards.test.ts calls every route of the table as owner, co-admin, every staff role, a stranger and nobody, and compares the answers with the guard. A route that lets somebody else in turns the test red.

To find out who may call one route, search its path in src/server/routes: the guard stands in its entry, or as a constant at the top of that file.

In the page the same question is answered by src/shared/views.ts: "right" is the module that opens a view to staff. A view without one is for admins.`,
  },
  {
    id: 8,
    slug: "saving-and-offline",
    title: "8. Saving, and working without a network",
    category: "How it stands",
    summary:
      "Where the page keeps its books, when a bill counts as saved, what two windows do to each other, and what happens when the server can't be reached.",
    keyTakeaways: [
      "Money is on disk before anybody reads 'saved'",
      "Two windows of one shop join their changes",
      "A damaged document is set aside and never overwritten",
    ],
    promptSnippet:
      "SECTION 8: SAVING\ndocuments in memory, rows in the browser's indexed store, changes joined between windows",
    content: `
# 8. SAVING, AND WORKING WITHOUT A NETWORK

### 8.1 Where the books are

Each book is one document per business (src/utils/documents). The page holds it in memory as a value that is never written to. A change makes the next version, and only the rows that changed go into the browser's indexed store.

- Postings for a person run through bookAndSave: windows take turns, a second press books nothing again, and "done" is said when it is on disk.
- Several books at once stand in allOrNothing: all of them change, or none.
- A damaged document is kept under its key with "_damaged" added.

### 8.2 Without a network

The counter needs no server to sell, collect or print. A service worker keeps the page itself. What waits for the server is kept and sent again with growing pauses.

Restaurants share their books. Each device pushes what it changed and pulls what is newer, every five seconds while the restaurant is open in the shell. The rules by which two changes are joined stand in src/utils/restaurantOmniEngine/merge, for page and server alike.`,
  },
  {
    id: 9,
    slug: "figures-and-profit",
    title: "9. Figures, profit and reports",
    category: "How it stands",
    summary:
      "Why dashboard, closing and reports say the same: each event stands in one book, and src/engines/account adds the books up for everybody.",
    keyTakeaways: [
      "profitIn is the one profit",
      "Reports read countedSales and moneyMovements",
      "Nothing is copied from book to book",
    ],
    promptSnippet: "SECTION 9: FIGURES\nprofit = sales - GST - cost of goods - running cost; one call for all screens",
    content: `
# 9. FIGURES, PROFIT AND REPORTS

### 9.1 One account of the shop

Counter, restaurant and back office keep books of their own. What people see is their sum, and src/engines/account/index.ts lists the calls that add up:

- profitIn: what was earned in some days: sales less GST, cost of goods and running cost.
- debtors and duesOfShop: who owes, with one balance for each person.
- creditors and payablesOfShop: whom the shop owes.
- onShelf: what lies in the shop.

### 9.2 To add money of a new kind

Call moveMoney of the financial engine. Drawer, closing and reports show it by themselves. Never add a figure to a second book: it would count twice.

src/engines/account/account.test.ts plays random weeks through the real engines beside a notebook of plain sums. Every evening dashboard, closing, sales report and profit and loss must say what the notebook says.`,
  },
  {
    id: 10,
    slug: "backup-restore-reset",
    title: "10. Backup, restore and reset",
    category: "How it stands",
    summary:
      "How a shop's books reach its next device, what a reset takes away, and where each book says what becomes of it.",
    keyTakeaways: [
      "A book's definition answers for backup and reset",
      "Running numbers go on after a reset",
      "A new book needs no list to be added to",
    ],
    promptSnippet:
      "SECTION 10: BACKUP AND RESET\nbackup: shop or staysHere with a reason; reset: the switch that empties it, or never",
    content: `
# 10. BACKUP, RESTORE AND RESET

### 10.1 Each book answers for itself

The definition of a book has two answers that the compiler asks for:

- backup: "shop" when it travels with the shop, or the reason why it stays on this device.
- reset: the switch of the data reset that empties it, or "never".

src/engines/allBooks.ts finds every book by its file name. Backup, restore and reset walk through that list, so nobody has to remember a new book.

### 10.2 What a shopkeeper does

He opens Backup & Data. A backup is a file that he can take to another computer, and an Excel workbook shows the same books to his accountant. Before a restore the screen says what would change.

After a reset the numbers of bills and vouchers go on where they were: somebody may hold a paper with the old ones.`,
  },
  {
    id: 11,
    slug: "tests-and-suites",
    title: "11. Tests and verification suites",
    category: "How it stands",
    summary:
      "Which tests there are, which command runs which, and where a promise of the system is written down so that it stays kept.",
    keyTakeaways: [
      "A unit's test stands beside the unit",
      "Suites run in the page and in the terminal",
      "Journeys use the running system like a person",
    ],
    promptSnippet: "SECTION 11: TESTS\nunit, widgets, suites, journeys; npm test runs everything",
    content: `
# 11. TESTS AND VERIFICATION SUITES

### 11.1 Four kinds

- unit: rules and engines (src//*.test.ts).
- widgets: screens and parts of them (*.test.tsx).
- suites: the verification suites of src/engines/suites, which also have a screen in the page.
- journeys: the built page and a real server, in a browser (tests/*.journey.ts).

### 11.2 The commands

- npx vitest run --project unit src/engines/sales runs the tests of one folder, and --project widgets those that draw components.
- npm run suites runs every suite without a browser.
- npm run lint and npm run types hold the imports and the types.
- npm test runs everything.

A test names the promise that it holds and uses the real engine. Only the clock, the far side of the network and the printer are played.`,
  },
];
