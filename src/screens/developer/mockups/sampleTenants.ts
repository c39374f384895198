/** Invented businesses for the mock-up of the operators' console. */
export interface ConsoleTenant {
  /**
   * Built from the row's position, so inserting or moving a row gives the rows after it other ids.
   */
  id: string;
  /**
   * Ends in the same number as id, but is a separate string: the first business has "tenant_1" and
   * "biz_sample_1".
   */
  businessId: string;
  legalName: string;
  tradeName: string;
  ownerName: string;
  email: string;
  phone: string;
  /**
   * The union is reused by Row, so a misspelt status in the sample rows fails to compile.
   */
  status: "ACTIVE" | "SUSPENDED";
  /**
   * Year, month, day with leading zeros, so comparing the strings also compares the dates.
   */
  signupDate: string;
  usersCount: number;
  productsCount: number;
  salesCount: number;
  /**
   * Day and time in one string without a time zone; like signupDate it sorts correctly as text.
   */
  lastLogin: string;
}

/**
 * The short form in which the samples are written. The labels in the tuple are only for the
 * reader: names are matched by position, so swapping two strings such as legalName and tradeName
 * still compiles.
 */
type Row = readonly [
  legalName: string,
  tradeName: string,
  ownerName: string,
  status: ConsoleTenant["status"],
  signupDate: string,
  counts: readonly [users: number, products: number, sales: number],
  lastLogin: string,
];

/**
 * Position matters beyond the order of display, since ids, mail addresses and phone numbers are
 * numbered from it. New samples belong at the end if the existing ones are to keep theirs.
 */
const rows: readonly Row[] = [
  [
    "Sample Kirana Private Limited",
    "Sample Kirana",
    "Asha S.",
    "ACTIVE",
    "2026-01-12",
    [4, 820, 15_400],
    "2026-06-02 09:14",
  ],
  ["Example Sweets LLP", "Example Sweets", "Ravi K.", "ACTIVE", "2026-02-03", [7, 140, 22_310], "2026-06-02 08:40"],
  [
    "Demo Mobiles and Repairs",
    "Demo Mobiles",
    "Imran Q.",
    "SUSPENDED",
    "2026-02-19",
    [2, 310, 1_870],
    "2026-04-28 18:05",
  ],
  [
    "Trial Garments Company",
    "Trial Garments",
    "Meena J.",
    "ACTIVE",
    "2026-03-07",
    [3, 1_260, 6_020],
    "2026-06-01 20:31",
  ],
  ["Test Hardware Traders", "Test Hardware", "Joseph P.", "SUSPENDED", "2026-03-30", [1, 95, 240], "2026-05-04 11:22"],
];

export const sampleTenants: readonly ConsoleTenant[] = rows.map(
  ([legalName, tradeName, ownerName, status, signupDate, [usersCount, productsCount, salesCount], lastLogin], at) => ({
    id: `tenant_${at + 1}`,
    businessId: `biz_sample_${at + 1}`,
    legalName,
    tradeName,
    ownerName,
    email: `owner${at + 1}@example.in`,
    phone: `90000 0000${at + 1}`,
    status,
    signupDate,
    usersCount,
    productsCount,
    salesCount,
    lastLogin,
  }),
);
