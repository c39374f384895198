/** What is new in the releases that were out before this catalogue began, newest first. */
export const builtInReleases: readonly { version: string; title: string; features: string[] }[] = [
  {
    version: "1.0.5",
    title: "Quenvo Rezu v1.0.5 — Clean UTF-8 Text, Separate Zomato & Swiggy Hisab, Trash Restore & Hero Animations",
    features: [
      "Hindi names and the ₹ sign read correctly on every screen and slip.",
      "Zomato and Swiggy orders have accounts of their own in the day's hisab.",
      "What went into the trash by mistake comes back with one tap.",
      "The first screen opens with a calm animation instead of a blank page.",
    ],
  },
  {
    version: "1.0.4",
    title: "Quenvo Rezu v1.0.4 — Glassy UI, Global Aa Font Switcher, Touch POS Table Merge & Zomato/Swiggy Order Entry",
    features: [
      "Lighter panels that stay readable on old monitors.",
      "The Aa button changes the letter size on every screen.",
      "Two tables that sit together are billed together.",
      "Orders from Zomato and Swiggy are entered at the counter.",
    ],
  },
  {
    version: "1.0.3",
    title:
      "Quenvo Rezu v1.0.3 — Admin Security PIN (Galla & Bill Lock), Carry-Forward Galla Cash, Day-End Reset & Operations Upgrade",
    features: [
      "An admin PIN guards the galla and saved bills.",
      "Cash left in the galla is carried to the next day.",
      "The day's figures begin anew after closing.",
      "Faster lists on the bills, tables and kharcha screens.",
    ],
  },
  {
    version: "1.0.2",
    title: "Quenvo Rezu v1.0.2 White & Red Operations Upgrade — Dish Photos, Modal Lock, Midnight Reset & Recycle Bin",
    features: [
      "Dishes show their photo in the menu and at the counter.",
      "A dialog closes only when you close it, not by a tap beside it.",
      "Table and kitchen screens start fresh at midnight.",
      "Deleted dishes and tables wait in a recycle bin.",
    ],
  },
  {
    version: "1.0.1",
    title: "Quenvo Rezu v1.0.1 Security & Auto-Update Release — Verified E-mail OTP Sign-in & In-App Desktop Updater",
    features: [
      "Sign in with a code sent to your registered e-mail.",
      "The Windows program updates itself from inside.",
      "Sessions end everywhere when the password changes.",
      "Backups are checked before an update begins.",
    ],
  },
  {
    version: "1.0.0",
    title:
      "Quenvo Rezu v1.0.0 Official Production Launch — Complete POS, Multi-Admin, Floor Zones, Void-Only Audit & 4-Page DayBook PDF",
    features: [
      "Up to two co-admins run the shop together with its owner.",
      "Staff and owner sign in with a login of their own.",
      "The POS has a category sidebar and split billing.",
      "Bills are never deleted, only voided, and the audit shows by whom.",
      "The day settles at midnight with a four-page day book as PDF.",
      "Colours and letters follow the theme that you choose.",
    ],
  },
];
