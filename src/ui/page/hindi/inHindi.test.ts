import { expect, it } from "vitest";
import { inHindi } from "./inHindi.ts";

it.each([
  ["Abhi koi bill nahi hai.", "अभी कोई बिल नहीं है।"],
  ["Is naam ka koi item nahi mila", "इस नाम का कोई आइटम नहीं मिला"],
  ["Search item or category...", "आइटम या श्रेणी खोजें..."],
  ["Sales · 12 bills", "बिक्री · 12 बिल"],
  ["Thursday, 31 Dec 2026", "गुरुवार, 31 दिस 2026"],
  ["1–50 of 57", "57 में से 1–50"],
  ["5m ago", "5 मिनट पहले"],
  ["समोसा saved", "समोसा सेव हुआ"],
  ["₹915 incl. GST ₹61.02 + GST ₹25.75", "₹915, जिसमें GST ₹61.02 + GST ₹25.75"],
  ["Move Asha's Udhaar entry to Recycle Bin?", "Asha की उधार एंट्री रीसायकल बिन में डालें?"],
  ["Offline Mode — Local billing saved automatically", "ऑफ़लाइन — बिल इसी डिवाइस पर सेव हो रहे हैं"],
  ["Select Remaining All", "बाकी सभी चुनें"],
  ["Void BILL-1063", "BILL-1063 रद्द करें"],
  ["Void KV-1007-K3F", "KV-1007-K3F रद्द करें"],
  // Beside "Void" it must not read as if it did that.
  ["Cancel", "रहने दें"],
  ["VOID", "रद्द"],
  ["Meena Joshi ke khate se ₹200 jama ho gaya hai.", "Meena Joshi के खाते से ₹200 जमा हो गया है।"],
  ["Showing 20 of 45 customers (Page 1 of 3)", "45 में से 20 ग्राहक (पेज 1 / 3)"],
])("says %s", (text, hindi) => expect(inHindi(text)).toBe(hindi));

it.each([
  "Gupta Kirana",
  "Masala Chai",
  "Ravi Kumar",
  "BILL-1063",
  "Mandi se",
  "GST",
  "HUID AB12CD",
  "DL 01 AB 1234",
  "owner@example.in",
])("leaves %s as somebody has written it", (text) => expect(inHindi(text)).toBe(text));
