/** What customers are written by WhatsApp about their instalments. */
import { formatInr, roundPaise } from "../../shared/money.ts";
import { whatsAppChatLink } from "../../shared/phones.ts";
import type { EmiContract, EmiOverdueEntry } from "../../utils/emi/index.ts";

const open = (phone: string, text: string) =>
  window.open(whatsAppChatLink(phone, text), "_blank", "noopener,noreferrer");

export function remindOfInstallment(entry: EmiOverdueEntry): void {
  const { customerName, assetName, installmentNumber, daysOverdue, openFine } = entry;
  const repaid = roundPaise(entry.baseEmiAmount + openFine - entry.totalDueWithFine);
  const lines = [
    "*QUENVO — EMI KISHT REMINDER*",
    "",
    `Namaste *${customerName}* ji,`,
    "",
    `Aapki *${assetName}* ki Kisht #${installmentNumber} pichle *${daysOverdue} dinon* se overdue hai.`,
    "",
    `• Kisht Rashi: *${formatInr(entry.baseEmiAmount)}*`,
    ...(openFine > 0 ? [`• Late Fine: *${formatInr(openFine)}*`] : []),
    ...(repaid > 0 ? [`• Jama: *${formatInr(repaid)}*`] : []),
    `• Kul Baki Amount: *${formatInr(entry.totalDueWithFine)}*`,
    "",
    "Kripya turant dukan par aakar ya UPI se bhugtan karein.",
    "Dhanyawad,",
    "*Quenvo EMI Desk*",
  ];
  open(entry.customerPhone, lines.join("\n"));
}

interface Shop {
  shopName: string;
  shopPhone: string;
}

export function sendLockNotice(contract: EmiContract, amount: number, { shopName, shopPhone }: Shop): void {
  const { customerName, customerPhone, assetName, imeiNumber } = contract;
  open(
    customerPhone,
    `Namaste ${customerName} ji! Aapki taraf ${shopName} se khareede gaye "${assetName}" (IMEI: ${imeiNumber || "N/A"}) par is mahine ki kisht ${formatInr(amount)} baaki hai. Kripya samay par dukan aakar ya UPI se payment karein taaki device screen lock na ho. Shop Contact: ${shopPhone}. Dhanyawad!`,
  );
}
