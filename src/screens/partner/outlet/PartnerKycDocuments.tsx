/** The papers that a platform asks of an outlet: which are on file, and what became of them. */
import { Button, Select, TextInput } from "@mantine/core";
import { Upload } from "lucide-react";
import { useRef } from "react";
import {
  KYC_DOCUMENT_TYPES,
  PARTNER_UPDATED_EVENT,
  type PartnerActor,
  type RestaurantDocument,
  type RestaurantPartnerProfile,
  restaurantEngine,
} from "../../../engines/partner/index.ts";
import { documentAddress } from "../../../engines/partner/kyc.ts";
import { nowMs } from "../../../shared/clock.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { FieldGroup, OutletForm } from "./OutletForm.tsx";
import styles from "./outlet.module.css";
import { usePartnerSave } from "./usePartnerSave.ts";

const tones: Record<RestaurantDocument["verificationStatus"], BadgeTone> = {
  PENDING: "yellow",
  VERIFIED: "green",
  REJECTED: "red",
};

interface PapersProps {
  profile: RestaurantPartnerProfile;
  actor: PartnerActor;
  isStep?: boolean;
}

export default function PartnerKycDocuments({ profile, actor, isStep }: PapersProps) {
  const { id, businessId } = profile;
  const saving = usePartnerSave();
  const documents = useStore(() => restaurantEngine.getRestaurantDocuments(id, businessId), PARTNER_UPDATED_EVENT);
  const form = useForm({ type: KYC_DOCUMENT_TYPES[0].type as string, number: "", fileName: "" });

  const number = useRef<HTMLInputElement>(null);

  const upload = async () => {
    const { type, number: documentNumber, fileName: typed } = form.values;
    const kind = type.toLowerCase();
    const fileName = typed.trim() || `${kind}_doc_${nowMs()}.pdf`;
    // Only the paper's name and number are noted, so its size is made up.
    const bytes = 1024 * (300 + Math.floor(Math.random() * 800));
    const address = documentAddress(`${id}_${kind}_${nowMs()}.pdf`);
    const isSaved = await saving.save(
      () =>
        restaurantEngine.uploadRestaurantDocument(
          ...([
            id,
            businessId,
            type,
            fileName,
            bytes,
            "application/pdf",
            documentNumber.trim(),
            address,
            actor,
          ] as const),
        ),
      `Document '${fileName}' uploaded in PENDING verification status!`,
    );
    if (isSaved) form.set({ number: "", fileName: "" });
  };
  const remove = (document: RestaurantDocument) =>
    void saving.save(
      () => restaurantEngine.deleteRestaurantDocument(document.id, id, businessId, actor),
      "Document removed successfully",
    );

  return (
    <div className={styles.stack}>
      <OutletForm
        title="Upload KYC & Business Verification Document"
        line="Attach authorized commercial licenses and KYC certificates for food partner compliance review."
        saveLabel="Upload & Submit Document"
        saving={saving}
        isLocked={false}
        isQuiet={isStep}
        onSave={() => void upload()}
      >
        <FieldGroup isLocked={false}>
          <Select
            label="Document Type *"
            data={KYC_DOCUMENT_TYPES.map(({ type, label, required }) => ({
              value: type,
              label: required ? `${label} (Mandatory)` : label,
            }))}
            allowDeselect={false}
            {...form.field("type")}
          />
          <TextInput
            ref={number}
            label="Document Number / Registration ID"
            placeholder="e.g. 10026011000123"
            {...form.field("number")}
          />
          <TextInput
            label="File Name / Upload Attachment *"
            placeholder="e.g. fssai_license_signed.pdf"
            {...form.field("fileName")}
          />
        </FieldGroup>
      </OutletForm>
      <section className={styles.form}>
        <PageTitle section title={`KYC Compliance Vault (${documents.length} Uploaded)`} />
        <div className={styles.papers}>
          {KYC_DOCUMENT_TYPES.map(({ type, label, description, required }) => {
            const document = documents.find(({ documentType }) => documentType === type);
            return (
              <article key={type} className={styles.paper} data-status={document?.verificationStatus ?? "none"}>
                <div className={styles.paperHead}>
                  <h3>{label}</h3>
                  {required && <StateBadge>Required</StateBadge>}
                </div>
                <p>{description}</p>
                {document ? (
                  <Paper document={document} label={label} onRemove={remove} />
                ) : (
                  <div className={styles.paperFoot}>
                    <p>Not yet uploaded</p>
                    <Button
                      variant="subtle"
                      color="accent"
                      leftSection={<Upload size={18} aria-hidden />}
                      onClick={() => {
                        form.set({ type, fileName: `${type.toLowerCase()}_sample.pdf` });
                        number.current?.focus();
                      }}
                    >
                      Select for Upload
                    </Button>
                  </div>
                )}
              </article>
            );
          })}
        </div>
      </section>
    </div>
  );
}

interface PaperProps {
  document: RestaurantDocument;
  label: string;
  onRemove(document: RestaurantDocument): void;
}

const Paper = ({ document, label, onRemove }: PaperProps) => (
  <>
    <p>
      <b>{document.fileName}</b> {Math.round(document.fileSizeBytes / 1024)} KB
    </p>
    {document.documentNumber && (
      <p>
        Registration ID: <b>{document.documentNumber}</b>
      </p>
    )}
    {document.rejectionReason && (
      <p>
        <b>Rejection Reason:</b> {document.rejectionReason}
      </p>
    )}
    <div className={styles.paperFoot}>
      <StateBadge tone={tones[document.verificationStatus]}>{document.verificationStatus}</StateBadge>
      <p>Uploaded: {new Date(document.uploadedAt).toLocaleDateString("en-IN")}</p>
      <Button variant="subtle" color="gray" aria-label={`Remove ${label}`} onClick={() => onRemove(document)}>
        Remove
      </Button>
    </div>
  </>
);
