/*
 * Edits the shop's message settings directly in the hub: the fields and switches draw from
 * hub.settings and hand each change to hub.change, so no second copy can drift apart from it.
 * Submitting passes the settings through toSave, which tidies them and takes out what is the
 * owner's alone, and then to hub.save. The exception is a link being typed, which stays in the
 * links section until it is added.
 */
import { Button, TextInput } from "@mantine/core";
import { Plus } from "lucide-react";
import { type FormEvent, useState } from "react";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import styles from "./Hub.module.css";
import type { Hub, HubSettings } from "./useHub.ts";

/** What stands in the shop's messages, what goes out by itself, and where the evening's closing goes. */
export function SettingsTab({ hub, isOwner }: { hub: Hub; isOwner: boolean }) {
  const { settings, change } = hub;
  const { isRestaurant } = useIndustry();
  // Without settings there is no form, so nothing can be typed or saved over values that have not
  // arrived. The helpers below rely on settings being there.
  if (!settings) return <p className={styles.quiet}>Settings server se aa rahi hain…</p>;
  // Ties an input to one text setting by name. The computed key makes a change of that one field,
  // so field("shopAddress") reports { shopAddress: … } and leaves the merging to the hub.
  const field = (name: keyof TextSettings) => ({
    value: settings[name],
    onChange: (event: { currentTarget: { value: string } }) => change({ [name]: event.currentTarget.value }),
  });
  // The same for an on-off setting, except that SwitchField hands over the new value itself and
  // not an event.
  const tick = (name: keyof SwitchSettings) => ({
    framed: true,
    checked: settings[name],
    onChange: (checked: boolean) => change({ [name]: checked }),
  });
  const save = (event: FormEvent) => {
    // Keeps the browser from submitting the form itself, which would reload the page.
    event.preventDefault();
    // The tidying happens here and not while typing; trimming on each key press would swallow the
    // space between two words as soon as it was typed.
    void hub.save(toSave(settings, isOwner), "WhatsApp Header, Templates, Buttons & Preferences saved live!");
  };
  return (
    <form className={styles.columns} onSubmit={save} noValidate>
      <div className={formStyles.form}>
        <PageTitle section compact title="Message ka header" line="Har bill aur reminder mein" />
        <TextInput label="Call phone" type="tel" inputMode="tel" {...field("callPhone")} />
        <TextInput label="Tagline" {...field("customTagline")} />
        <TextInput label="Shop address" {...field("shopAddress")} />
        <LinkButtons links={settings.customButtons} onChange={(customButtons) => change({ customButtons })} />
      </div>
      <div className={formStyles.form}>
        <PageTitle section compact title="Apne aap bhejein" />
        <SwitchField label="Bill banate hi WhatsApp par bhejein" {...tick("autoSendOnBill")} />
        <SwitchField label="Vendor ko payment ki khabar" {...tick("autoSendOnVendorPayout")} />
        {isOwner && (
          <>
            {isRestaurant ? (
              <SwitchField label="Raat ko closing report" {...tick("nightlyClosingEnabled")} />
            ) : (
              <p className={formStyles.advice}>
                Raat ka closing report nahi jaata: is dukan ke bill counter par rehte hain, server din ka hisab nahi
                jaanta. Daily Closing Report yahin dekhein.
              </p>
            )}
            <TextInput label="Owner's WhatsApp" type="tel" inputMode="tel" {...field("ownerWhatsAppPhone")} />
            <TextInput label="Owner's e-mail" type="email" {...field("ownerEmail")} />
          </>
        )}
        <Button type="submit" size="lg" variant="default" loading={hub.isBusy}>
          Save settings
        </Button>
      </div>
    </form>
  );
}

/**
 * Holds just the settings that are plain text, so that field cannot be called with a switch or
 * with the list of links.
 */
type TextSettings = Pick<
  HubSettings,
  "callPhone" | "customTagline" | "shopAddress" | "ownerWhatsAppPhone" | "ownerEmail"
>;
/**
 * The on-off counterpart, which keeps tick to settings that fit a checkbox.
 */
type SwitchSettings = Pick<HubSettings, "autoSendOnBill" | "autoSendOnVendorPayout" | "nightlyClosingEnabled">;

/** Where the reports go is the owner's choice alone. */
function toSave(settings: HubSettings, isOwner: boolean): Partial<HubSettings> {
  // The three report settings are taken out first, so rest cannot carry them. Spreading settings
  // whole would send them for somebody who is not the owner, too.
  const { ownerWhatsAppPhone, ownerEmail, nightlyClosingEnabled, ...rest } = settings;
  const reports = {
    ownerWhatsAppPhone: ownerWhatsAppPhone.trim(),
    ownerEmail: ownerEmail.trim(),
    nightlyClosingEnabled,
  };
  // The order matters: the trimmed values come after rest and replace the untrimmed ones of the
  // same name. A link with a label but a URL of spaces alone is dropped. For anyone but the owner
  // the last spread adds nothing, so the report keys are absent and not sent as empty.
  return {
    ...rest,
    callPhone: rest.callPhone.trim(),
    customTagline: rest.customTagline.trim(),
    shopAddress: rest.shopAddress.trim(),
    customButtons: rest.customButtons.filter(({ label, url }) => label.trim() && url.trim()),
    ...(isOwner && reports),
  };
}

interface LinkButtonsProps {
  /**
   * The whole list goes in and the whole new list comes out. Remove finds its link by object
   * identity, so of two links with the same text just the pressed one goes.
   */
  links: HubSettings["customButtons"];
  onChange(links: HubSettings["customButtons"]): void;
}

/** Saved with the settings, not by themselves. */
function LinkButtons({ links, onChange }: LinkButtonsProps) {
  // Label and URL are a draft known to this section alone. Pressing Save settings does not include
  // them until Add has put them on the list.
  const [label, setLabel] = useState("");
  const [url, setUrl] = useState("");
  // Called by a Mantine button, which is no submit button unless told so, so adding a link does
  // not save the surrounding form.
  const add = () => {
    // Half a link is ignored without a message, and what was typed stays in the fields.
    if (!label.trim() || !url.trim()) return;
    // Builds a new array and leaves the old one untouched, because the list belongs to the hub's
    // settings and React has to see a new one.
    onChange([...links, { label: label.trim(), url: url.trim() }]);
    // Emptied after the link has been handed over, so that the next one can be typed and a second
    // press does not add the same link again.
    setLabel("");
    setUrl("");
  };
  return (
    <section className={formStyles.form} aria-label="Links">
      <PageTitle section compact title="Links" line="Har message ke neeche" />
      {links.length > 0 && (
        <div>
          {links.map((link, at) => (
            <ListRow
              key={`${at} ${link.label}`}
              name={link.label}
              details={link.url}
              tools={
                <RowTool
                  label="Remove"
                  hint={`Remove ${link.label}`}
                  onClick={() => onChange(links.filter((known) => known !== link))}
                />
              }
            />
          ))}
        </div>
      )}
      <div className={styles.linkForm}>
        <TextInput
          label="Label"
          placeholder="Follow Us on Instagram"
          value={label}
          onChange={(event) => setLabel(event.currentTarget.value)}
        />
        <TextInput
          label="Link"
          type="url"
          placeholder="https://"
          value={url}
          onChange={(event) => setUrl(event.currentTarget.value)}
        />
        <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={add}>
          Add
        </Button>
      </div>
    </section>
  );
}
