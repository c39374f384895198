import { useEffect, useState } from "react";
import { RawMaterialSupplierEngine } from "../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import type { DayKey } from "../../shared/days.ts";
import { Refused, sentenceOf } from "../../shared/refused.ts";
import { downloadFile } from "../../ui/page/download.ts";
import { hasReachedServer } from "../../ui/page/serverLink.ts";
import { callServer, fetchServerFile } from "../../utils/callServer.ts";
import { dayBookFileName } from "../../utils/closing/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";

type Task = "download" | "preview" | "send";

export interface Outcome {
  of: Task;
  isGood: boolean;
  text: string;
  /** A chat that carries the report, when WhatsApp did not take it. */
  chatLink?: string;
}

interface Sent {
  emailSent: boolean;
  emailTarget: string | null;
  whatsappSent: boolean;
  whatsappTarget: string | null;
  whatsappFallbackUrl: string;
}

/** What the server does with a day: draws its day-book, hands it over, and sends it to the owner. */
export function useDayBook(businessId: string, businessName: string) {
  const [busy, setBusy] = useState<readonly Task[]>([]);
  const [outcome, say] = useState<Outcome>();
  const [preview, setPreview] = useState<{ day: DayKey; address?: string }>();
  const address = preview?.address;
  useEffect(() => () => void (address && URL.revokeObjectURL(address)), [address]);

  const run = async (of: Task, fallback: string, work: () => Promise<void>): Promise<boolean> => {
    setBusy((running) => [...running, of]);
    say(undefined);
    try {
      await work();
      return true;
    } catch (error) {
      say({ of, isGood: false, text: sentenceOf(error, fallback) });
      return false;
    } finally {
      setBusy((running) => running.filter((one) => one !== of));
    }
  };

  const download = (day: DayKey) =>
    run("download", "PDF download failed.", async () => {
      const { pdf, hint } = await fetchDayBook(businessId, day, "Could not generate 4-Page DayBook PDF.");
      downloadFile(dayBookFileName(businessName, day), pdf, "application/pdf");
      const what = "with Charts, Channel Breakdown, Galla Cash-In & Bill Register";
      say({ of: "download", isGood: true, text: `4-Page DayBook PDF downloaded for ${day} (${what})!${hint}` });
    });

  const openPreview = async (day: DayKey) => {
    setPreview({ day });
    const isDone = await run("preview", "PDF preview failed.", async () => {
      const { pdf } = await fetchDayBook(businessId, day, "Could not load 4-Page DayBook PDF preview.");
      const drawn = URL.createObjectURL(new Blob([pdf], { type: "application/pdf" }));
      // Another day may have been chosen meanwhile, or the panel closed.
      setPreview((open) => (open?.day === day ? { day, address: drawn } : open));
    });
    if (!isDone) setPreview((open) => (open?.day === day ? undefined : open));
  };

  const send = (day: DayKey, email: string, phone: string) =>
    run("send", "Closing report send failed.", async () => {
      const hint = await bringServerUpToDate(businessId);
      const body = { date: day, email: email.trim() || undefined, whatsappPhone: phone.trim() || undefined };
      const refused = "Unable to send closing report.";
      const path = "/api/tenants/closing-report/send-test";
      const answer = await callServer<Sent>(path, { businessId, body, refused });
      if (!answer.success) throw new Refused("INVALID", answer.message);
      const { emailSent, emailTarget, whatsappSent, whatsappTarget, whatsappFallbackUrl } = answer;
      const mailed = emailSent ? `sent to ${emailTarget}` : "not sent";
      const messaged = whatsappSent ? `sent to ${whatsappTarget}` : "ready via 1-click link";
      say({
        of: "send",
        isGood: emailSent || whatsappSent,
        text: `Closing Report triggered for ${day}: Email ${mailed}, WhatsApp ${messaged}.${hint}`,
        ...(!whatsappSent && whatsappFallbackUrl && { chatLink: whatsappFallbackUrl }),
      });
    });

  return {
    isBusy: (task: Task) => busy.includes(task),
    outcome,
    preview,
    closePreview: () => setPreview(undefined),
    download,
    openPreview,
    send,
  };
}

/** The server draws what it knows, so it first gets what this device has booked. Answers what to say when it has not. */
async function bringServerUpToDate(businessId: string): Promise<string> {
  RestaurantOmniEngine.syncRawMaterialState(businessId, RawMaterialSupplierEngine.getState(businessId));
  const isThere = await hasReachedServer(businessId);
  return isThere ? "" : " Is device ki kuch nayi entries abhi server tak nahi pahunchi.";
}

async function fetchDayBook(businessId: string, day: DayKey, refused: string) {
  const hint = await bringServerUpToDate(businessId);
  const path = `/api/tenants/closing-report/pdf?date=${encodeURIComponent(day)}`;
  const answer = await fetchServerFile(path, { businessId, refused });
  if (!answer.success) throw new Refused("INVALID", answer.message);
  return { pdf: answer.file, hint };
}
