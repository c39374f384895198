/** The texts that change with the interface language; everything else is written where it is shown. */

export type LanguageCode = "en" | "hi" | "hinglish";

export const SUPPORTED_LANGUAGES: readonly { code: LanguageCode; label: string; short: string }[] = [
  { code: "en", label: "English", short: "EN" },
  { code: "hi", label: "हिंदी", short: "हिंदी" },
  { code: "hinglish", label: "Hinglish", short: "Hinglish" },
];

type Texts = readonly [en: string, hi: string, hinglish: string];

const texts: Record<string, Texts> = {
  "common.back": ["Back", "वापस", "Wapas"],
  "common.today": ["Today", "आज", "Aaj"],

  "nav.dashboard": ["Dashboard", "डैशबोर्ड", "Dashboard"],
  "nav.touchPos": ["Touch POS & Billing", "टच POS और बिलिंग", "Touch POS aur Billing"],
  "nav.billsHistory": ["Bills History & Recycle Bin", "पुराने बिल और रीसायकल बिन", "Purane Bill aur Recycle Bin"],
  "nav.shaadiPartyOrders": ["Shaadi & Party Orders", "शादी और पार्टी ऑर्डर", "Shaadi aur Party Order"],
  "nav.menuCategories": ["Menu & Categories", "मेन्यू और श्रेणियां", "Menu aur Category"],
  "nav.inventoryStock": ["Inventory & Stock", "माल और स्टॉक", "Maal aur Stock"],
  "nav.rawMaterials": ["Raw Material & Suppliers", "कच्चा माल और सप्लायर", "Kachha Maal aur Supplier"],
  "nav.customersCrm": ["Customers & CRM", "ग्राहक और खाता", "Grahak aur Khata"],
  "nav.paymentsExpenses": ["Payment & Expenses", "भुगतान और खर्च", "Payment aur Kharcha"],
  "nav.reportsAnalytics": ["Reports & Analytics", "रिपोर्ट और विश्लेषण", "Report aur Hisab"],
  "nav.dailyClosing": [
    "Daily Closing Report (11:59 PM)",
    "दैनिक क्लोज़िंग रिपोर्ट (11:59 PM)",
    "Din ki Closing Report (11:59 PM)",
  ],
  "nav.staffPayroll": ["Staff & Payroll", "स्टाफ और वेतन", "Staff aur Salary"],
  "nav.printerDevices": ["Printer & Devices", "प्रिंटर और डिवाइस", "Printer aur Device"],
  "nav.restaurantSettings": ["Restaurant Settings", "रेस्टोरेंट सेटिंग", "Restaurant Setting"],
  "nav.helpSupport": ["Help & Support", "मदद और सपोर्ट", "Madad aur Support"],
  "nav.publicWebsite": ["Public Website", "पब्लिक वेबसाइट", "Public Website"],
  "nav.needHelp": ["Need help?", "मदद चाहिए?", "Madad chahiye?"],
  "nav.contactSupport": ["Contact support", "सपोर्ट से बात करें", "Support se baat karein"],

  // A till's keys are read in Devanagari with the whole screen around them, or not at all.
  "pos.cash": ["Cash", "Cash", "Cash"],
  "pos.upi": ["UPI", "UPI", "UPI"],
  "pos.generateBill": ["Generate Bill", "Generate Bill", "Bill Banayein"],

  "staff.present": ["Present", "हाज़िर", "Haazir"],
  "staff.absent": ["Absent", "गैरहाज़िर", "Gair-haazir"],
  "staff.halfDay": ["Half Day", "आधा दिन", "Aadha Din"],
  "staff.paidLeave": ["Paid Leave", "वेतन सहित छुट्टी", "Paid Chhutti"],
  "staff.unpaidLeave": ["Unpaid Leave", "बिना वेतन छुट्टी", "Unpaid Chhutti"],
  "staff.fullCalendar": ["Full Calendar", "पूरा कैलेंडर", "Poora Calendar"],
  "staff.giveAdvance": ["Give Advance", "एडवांस दें", "Advance Dein"],
  "staff.addKharcha": ["Add Kharcha", "खर्चा जोड़ें", "Kharcha Jodein"],
  "staff.paySettle": ["Pay & Settle", "भुगतान करें", "Hisab Karein"],
  "staff.historyTimeline": ["History Timeline", "पुराना हिसाब", "Purana Hisab"],
  "staff.loginAccess": ["Login Access", "लॉगिन की अनुमति", "Login Access"],
  "staff.deactivate": ["Deactivate", "बंद करें", "Band Karein"],
  "staff.rejoin": ["Rejoin", "फिर से जोड़ें", "Phir se Jodein"],
};

const columns: Record<LanguageCode, 0 | 1 | 2> = { en: 0, hi: 1, hinglish: 2 };

export const isLanguageCode = (code: unknown): code is LanguageCode =>
  typeof code === "string" && Object.hasOwn(columns, code);

export function translate(language: LanguageCode, key: string, fallback?: string): string {
  const known = Object.hasOwn(texts, key) ? texts[key] : undefined;
  return known?.[columns[language] ?? 0] || known?.[0] || fallback || key;
}
