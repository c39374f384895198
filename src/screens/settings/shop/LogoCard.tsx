import { Button } from "@mantine/core";
import { ImagePlus } from "lucide-react";
import { useRef, useState } from "react";
import {
  removeShopLogo,
  type SettingsOutcome,
  saveShopLogo,
  showLogoOnBills,
} from "../../../engines/shopSettings/index.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { processLogoImage } from "../../../ui/kit/fields/processLogoImage.ts";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import type { BusinessProfile } from "../../../utils/onboardingEngine/index.ts";
import styles from "./ShopSettings.module.css";

interface LogoCardProps {
  businessId: string;
  profile: BusinessProfile;
  actorEmail: string;
  mayEdit: boolean;
}

/** The logo in colour and as a thermal printer prints it. Whatever is done here counts at once. */
export function LogoCard({ businessId, profile, actorEmail, mayEdit }: LogoCardProps) {
  const picker = useRef<HTMLInputElement>(null);
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  const toast = useToast(4000, "settings");
  const { logoUrl, monoLogoUrl, invoiceSettings } = profile;

  const act = async (change: () => Promise<SettingsOutcome>) => {
    setError(undefined);
    setBusy(true);
    try {
      const { isSaved, message } = await change();
      if (isSaved) toast.success(message);
      else setError(message);
    } catch (failure) {
      const otherwise = "Unable to upload shop logo. Please try PNG, JPG, WEBP, or SVG.";
      setError(sentenceOf(failure, otherwise));
    } finally {
      setBusy(false);
    }
  };
  const upload = (file: File) =>
    act(async () => {
      const { colorDataUrl, monoDataUrl, byteLengthEstimate, width, height } = await processLogoImage(file);
      const picture = { fileName: file.name, mimeType: "image/png", sizeBytes: byteLengthEstimate };
      const logo = { ...picture, fileUrl: colorDataUrl, monoFileUrl: monoDataUrl, width, height };
      return saveShopLogo(businessId, logo, actorEmail);
    });

  return (
    <section className={styles.logo}>
      <PageTitle section title="Logo" line="PNG, JPG, WEBP or SVG" />
      {logoUrl && (
        <div className={styles.pictures}>
          <figure>
            <img src={logoUrl} alt="Shop logo" />
            <figcaption>Screen and menu</figcaption>
          </figure>
          <figure>
            <img src={monoLogoUrl || logoUrl} alt="Shop logo in black and white" />
            <figcaption>Thermal bill</figcaption>
          </figure>
        </div>
      )}
      <div className={styles.tools}>
        <Button
          variant="default"
          loading={isBusy}
          disabled={!mayEdit}
          leftSection={<ImagePlus size={18} aria-hidden />}
          onClick={() => picker.current?.click()}
        >
          {logoUrl ? "Change logo" : "Upload logo"}
        </Button>
        {logoUrl && mayEdit && (
          <Button variant="subtle" color="gray" onClick={() => void act(() => removeShopLogo(businessId, actorEmail))}>
            Remove
          </Button>
        )}
      </div>
      <input
        ref={picker}
        type="file"
        hidden
        accept="image/*,.svg"
        aria-label="Shop logo"
        onChange={(event) => {
          const [file] = event.currentTarget.files ?? [];
          event.currentTarget.value = ""; // so that the same file can be picked again
          if (file) void upload(file);
        }}
      />
      {mayEdit && (
        <SwitchField
          framed
          label="Show Shop Logo on Printed Bills"
          checked={invoiceSettings?.showLogo !== false}
          onChange={(isShown) => void act(() => showLogoOnBills(businessId, isShown, actorEmail))}
        />
      )}
      <Refusal>{error}</Refusal>
    </section>
  );
}
