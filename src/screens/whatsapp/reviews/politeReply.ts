import type { GbpReview } from "../../../shared/reviews.ts";

/** Thanks from four stars on, else an apology with a number to call, when the shop or the platform has one. */
export function politeReply({ customerName, rating }: GbpReview, shop: string, phone: string): string {
  const name = customerName || "Sir/Madam";
  if (rating >= 4) {
    return `Dhanyawad ${name} ji! 🙏 ${shop} ko ${rating}-star rating aur aapke pyaare shabdon ke liye dil se shukriya. Hamari koshish hamesha yahi rehti hai ki aapko best quality aur fast service mile. Agli baar phir padhaarein!`;
  }
  const call = phone ? ` ya ${phone} par call karein` : "";
  return `Namaste ${name} ji, ${shop} par aapke feedback ke liye dhanyawad. Aapko hui asuvidha ke liye humein khed hai — hum is par turant sudhaar kar rahe hain. Kripya humein ek aur mauka dein${call}.`;
}
