/** Tells the shops' programs of a new release, and shows those that are out. */
import { Button, Checkbox, Select, Textarea, TextInput } from "@mantine/core";
import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { noteLines } from "../../../shared/releaseRules.ts";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { DEFAULT_INSTALLER_URL, type ReleaseRecord, releaseDate } from "../../../ui/updates/releases.ts";
import { adminRequest, useAdmin } from "../adminRequest.ts";
import styles from "./Notices.module.css";
import releaseStyles from "./Releases.module.css";

/** The shops' own codes, so that a release finds them. */
const categories = [
  { value: "ALL", label: "ALL Businesses (Global Update)" },
  { value: "RESTAURANT_CAFE_KESTRAVA", label: "Restaurant / Cafe / Dhaba" },
  { value: "KIRANA_GENERAL_RETAIL", label: "Kirana / Retail / Superstore" },
  { value: "MEDICAL_PHARMACY", label: "Medical / Pharmacy" },
  { value: "MOBILE_ELECTRONICS", label: "Electronics / Mobile Repair" },
];
/**
 * The placeholder of the notes field, joined by line breaks to show one feature per line.
 */
const examples = [
  "1-click Table tap opens Dish Menu directly",
  "90-day sticky login across PC restarts",
  "Faster Wi-Fi & Bluetooth thermal receipt printing",
].join("\n");

/**
 * Puts the form beside the releases already out, and reads the list again after each publishing.
 * The first release in the server's order is marked as the latest; nothing is sorted or compared
 * here. The empty text needs an answer with zero releases, so it does not appear while the first
 * answer is awaited or after it was refused.
 */
export function ReleasePublisherPanel() {
  const { answer, refusal, isLoading, refresh } = useAdmin<{ releases: ReleaseRecord[] }>("/releases");
  return (
    <div className={styles.columns}>
      <Publisher onPublished={refresh} />
      <section>
        <PageTitle
          section
          title="Published Versions & Changelog History"
          line="Live feed served to /api/releases/latest and Desktop What's New drawer"
        >
          <Button
            variant="default"
            loading={isLoading}
            leftSection={<RefreshCw size={18} aria-hidden />}
            onClick={() => void refresh()}
          >
            Refresh
          </Button>
        </PageTitle>
        <Refusal band>{refusal?.message}</Refusal>
        {answer?.releases.length === 0 && (
          <EmptyText>No custom releases published yet. Publish v1.0.2 using the form.</EmptyText>
        )}
        {answer?.releases.map((release, at) => (
          <ReleaseCard key={release.id} release={release} isLatest={at === 0} />
        ))}
      </section>
    </div>
  );
}

/**
 * Holds the form and sends it as a release. The form has `noValidate`, so the browser does not
 * stop a submit over the address field, and the checks in `publish` are the ones that apply on
 * this side.
 */
function Publisher({ onPublished }: { onPublished(): void }) {
  const form = useForm({
    version: "1.0.5",
    title: "",
    notes: "",
    targetCategory: "ALL",
    downloadUrl: DEFAULT_INSTALLER_URL,
    isMandatory: false,
  });
  // The success text, shown under the form until the next attempt. Errors come from `useSaving`
  // instead, which is why `publish` clears both.
  const [done, setDone] = useState("");
  const { isBusy, error, save, clearError } = useSaving();
  // Run by `save`: a returned text or refused answer is the error, `undefined` is success.
  const publish = async () => {
    clearError();
    setDone("");
    // Takes the raw notes out of the rest, because the body carries them as the list `features`.
    // What remains still includes `targetCategory` and `isMandatory`, which go out as they are.
    const { notes, ...release } = form.values;
    const version = release.version.trim();
    const title = release.title.trim();
    // Turns the text into a list of features. Its length is checked next, so notes that yield no
    // line are refused before any request is made.
    const features = noteLines(notes);
    // Works on the trimmed values, so a version or title of mere spaces counts as missing.
    if (!version || !title || features.length === 0) {
      return "Version, Release Title, and at least 1 feature bullet are required.";
    }
    // An address left blank falls back to the default installer, the one the form also starts
    // with.
    const downloadUrl = release.downloadUrl.trim() || DEFAULT_INSTALLER_URL;
    // The order in the body matters: `release` is spread first and the cleaned values after it.
    // With " 1.0.6 " typed, `release.version` still has its spaces and the later `version`
    // replaces it with "1.0.6". Spreading last would bring the untrimmed text back.
    const answer = await adminRequest<{ message?: string; release: ReleaseRecord }>("/releases", {
      body: { ...release, version, title, features, downloadUrl },
      refused: "Failed to publish release.",
      lost: "Unable to publish release.",
    });
    // Leaves everything typed in the form, so that a refused release can be sent again.
    if (!answer.success) return answer;
    // Prefers the server's own words; without them the text names the version from the answer, not
    // the one typed.
    setDone(answer.message || `Release v${answer.release.version} published!`);
    // Clears what belongs to this release alone. Version, category, address and the mandatory mark
    // stay, so the version has to be changed by hand for the next one.
    form.set({ title: "", notes: "" });
    onPublished();
    return undefined;
  };
  return (
    <form
      className={styles.form}
      noValidate
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        void save(publish);
      }}
    >
      <PageTitle
        title="Publish New App Release"
        line="Installed Desktop (.exe) apps auto-show Update Popup & What's New"
      />
      <TextInput label="Version *" placeholder="1.0.3" {...form.field("version")} />
      <TextInput
        label="Release Title *"
        placeholder="e.g. Fast Thermal Print & GST Improvements"
        {...form.field("title")}
      />
      <Textarea
        label="New Features & Fixes (1 bullet per line) *"
        placeholder={examples}
        autosize
        minRows={5}
        maxRows={12}
        {...form.field("notes")}
      />
      <Select
        label="Target Business Category"
        allowDeselect={false}
        data={categories}
        {...form.field("targetCategory")}
      />
      <TextInput
        label="Desktop Installer URL (.exe)"
        description="Upload installer, block map and latest.yml before you publish."
        type="url"
        {...form.field("downloadUrl")}
      />
      <Checkbox
        label="Mark as Mandatory Update (re-prompts until updated)"
        checked={form.values.isMandatory}
        onChange={(event) => form.set({ isMandatory: event.currentTarget.checked })}
      />
      <Refusal band>{error}</Refusal>
      {done && (
        <p className={releaseStyles.done} role="status">
          {done}
        </p>
      )}
      <Button type="submit" size="lg" loading={isBusy}>
        Publish Release Notes Live →
      </Button>
    </form>
  );
}

/**
 * One release as a card. The version is always shown, while the marks for latest and mandatory and
 * the date appear only where they apply. The installer's address is written out beside its link,
 * so the operator can see where it leads, and the link opens in a new tab that gets no handle on
 * the console's window.
 */
const ReleaseCard = ({ release, isLatest }: { release: ReleaseRecord; isLatest: boolean }) => (
  <article className={releaseStyles.card}>
    <div className={releaseStyles.badges}>
      <StateBadge tone="accent">v{release.version}</StateBadge>
      {isLatest && <StateBadge tone="green">LATEST LIVE</StateBadge>}
      {release.isMandatory && <StateBadge tone="red">MANDATORY</StateBadge>}
      {release.releasedAt && <span>{releaseDate(release.releasedAt)}</span>}
    </div>
    <h3>{release.title}</h3>
    <ul>
      {release.features.map((feature) => (
        <li key={feature}>{feature}</li>
      ))}
    </ul>
    <p className={releaseStyles.address}>
      <span>{release.downloadUrl}</span>
      <a href={release.downloadUrl} target="_blank" rel="noopener noreferrer">
        Installer
      </a>
    </p>
  </article>
);
