import { Button, NativeSelect, Textarea, TextInput } from "@mantine/core";
import { Paperclip, Send } from "lucide-react";
import { useRef, useState } from "react";
import form from "../../../ui/kit/fields/Form.module.css";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { readAsDataUrl } from "../../../ui/kit/fields/pickedFile.ts";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { getCachedAuthSession } from "../../../utils/authSession.ts";
import { callServer } from "../../../utils/callServer.ts";
import type { HelpSupportProps } from "./HelpSupportScreen.tsx";

const types = [
  { value: "COMPLAINT", label: "Shikayat (Issue)" },
  { value: "SUGGESTION", label: "Sujhav (Idea)" },
  { value: "FEATURE_UPDATE", label: "New Feature / Update" },
] as const;
type RequestType = (typeof types)[number]["value"];

const categories = {
  BILLING_POS: "POS & Billing",
  THERMAL_PRINTER: "Thermal / Bluetooth Printer",
  UDHAARI_KHATA: "Customer Udhaari Khata",
  SUPPLIER_HISAB: "Vendor / Supplier Ledger",
  REPORTS: "Accounts & Reports",
  GST: "GST Setup / Invoice",
  WHATSAPP: "WhatsApp Integration",
  OTHER: "Other Feature",
};
const priorities = { LOW: "Low", NORMAL: "Normal", HIGH: "High", URGENT: "Urgent" };
const options = (names: object) => Object.entries(names).map(([value, label]) => ({ value, label }));

const largestScreenshot = 400 * 1024;

export function RequestForm(props: HelpSupportProps & { onSent(): void }) {
  const { businessId, businessName, ownerName, ownerMobile, ownerEmail, city, onSent } = props;
  const [owner] = useState(() => getCachedAuthSession()?.user);
  const [requestType, setType] = useState<RequestType>("FEATURE_UPDATE");
  const [category, setCategory] = useState("BILLING_POS");
  const [priority, setPriority] = useState("NORMAL");
  const [mobile, setMobile] = useState(ownerMobile || owner?.phoneNumber || "");
  const [subject, setSubject] = useState("");
  const [description, setDescription] = useState("");
  const [screenshot, setScreenshot] = useState<{ name: string; dataUrl?: string }>();
  const picker = useRef<HTMLInputElement>(null);
  const { isBusy, error, save } = useSaving();
  const toast = useToast(6000);

  const attach = (file: File) =>
    save(async () => {
      if (file.size > largestScreenshot) return "Screenshot image must be under 400 KB.";
      setScreenshot({ name: file.name });
      setScreenshot({ name: file.name, dataUrl: await readAsDataUrl(file, "The screenshot could not be read.") });
      return undefined;
    });

  const send = () =>
    save(async () => {
      const message = description.trim();
      if (message.length < 5) return "Kripya apni shikayat ya feature request kam se kam 5 aksharon mein likhein.";
      const answer = await callServer("/api/feedback", {
        businessId,
        body: {
          tenantId: businessId,
          shopName: businessName,
          requestType,
          category,
          priority,
          message,
          ownerName: ownerName || owner?.fullName || "Shop Owner",
          mobile: mobile.trim() || ownerMobile || "Not Provided",
          email: ownerEmail || owner?.email || undefined,
          city: city || undefined,
          subject: subject.trim() || undefined,
          screenshotDataUrl: screenshot?.dataUrl,
        },
        refused: "Unable to submit request.",
        lost: "Submission failed. Please try again.",
      });
      if (!answer.success) return answer.message;
      const { message: thanks } = answer as { message?: string };
      toast.success(thanks || "Submitted successfully! Super Admin will review your request shortly.");
      setSubject("");
      setDescription("");
      setScreenshot(undefined);
      onSent();
      return undefined;
    });

  return (
    <form
      className={form.form}
      onSubmit={(event) => {
        event.preventDefault();
        void send();
      }}
    >
      <PageTitle
        section
        title="Shikayat, Sujhav ya Software Update Request Bhejein"
        line="Seedha Vornaxa Super Admin (/admin) team ko bug report, custom feature ya update request bhejein."
      />
      <Chips<RequestType> wrap label="What it is" items={types} value={requestType} onChange={setType} />
      <div className={form.pair}>
        <NativeSelect
          label="Module / Category"
          data={options(categories)}
          value={category}
          onChange={(event) => setCategory(event.currentTarget.value)}
        />
        <NativeSelect
          label="Priority"
          data={options(priorities)}
          value={priority}
          onChange={(event) => setPriority(event.currentTarget.value)}
        />
        <TextInput
          label="Callback Mobile"
          type="tel"
          placeholder="9876543210"
          value={mobile}
          onChange={(event) => setMobile(event.currentTarget.value)}
        />
      </div>
      <TextInput
        label="Subject / Short Title (Optional)"
        placeholder="e.g. Custom barcode label size ya Kachha bill format update"
        value={subject}
        onChange={(event) => setSubject(event.currentTarget.value)}
      />
      <Textarea
        label="Description (Detail mein likhein) *"
        placeholder="Aapko kya problem aa rahi hai ya kaunsa naya update chahiye..."
        rows={4}
        aria-required
        value={description}
        onChange={(event) => setDescription(event.currentTarget.value)}
      />
      <Refusal>{error}</Refusal>
      <div className={form.aside}>
        <Button
          variant="default"
          leftSection={<Paperclip size={18} aria-hidden />}
          onClick={() => picker.current?.click()}
        >
          {screenshot ? `Attached: ${screenshot.name}` : "Attach Screenshot (Optional)"}
        </Button>
        <input
          ref={picker}
          type="file"
          hidden
          accept="image/*"
          aria-label="Screenshot"
          onChange={(event) => {
            const [file] = event.currentTarget.files ?? [];
            event.currentTarget.value = ""; // so that the same file can be picked again
            if (file) void attach(file);
          }}
        />
        <MainButton type="submit" icon={<Send size={20} aria-hidden />} disabled={isBusy}>
          {isBusy ? "Sending..." : "Send to Super Admin"}
        </MainButton>
      </div>
    </form>
  );
}
