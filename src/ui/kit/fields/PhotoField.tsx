import { Button } from "@mantine/core";
import { ImagePlus } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { sentenceOf } from "../../../shared/refused.ts";
import { compressDishPhoto } from "./compressDishPhoto.ts";
import styles from "./PhotoField.module.css";

interface PhotoFieldProps {
  /** The photo as a data URL, or none. */
  value: string | null | undefined;
  onChange(photo: string | null): void;
  /** Told in a sentence why a file could not be taken; the photo stays as it was. */
  onError?(message: string): void;
  label?: string;
  /** Refuses a larger file with this sentence; without it the limit of a dish photo holds. */
  largest?: { bytes: number; error: string };
  /** What the photo looks like in its place: a `DishThumb`. */
  preview?: ReactNode;
}

export function PhotoField(props: PhotoFieldProps) {
  const { value, onChange, onError, label = "Dish Photo (Optional)", largest, preview } = props;
  const picker = useRef<HTMLInputElement>(null);
  const [isBusy, setBusy] = useState(false);
  const take = async (file: File | undefined) => {
    if (!file) return;
    if (largest && file.size > largest.bytes) return onError?.(largest.error);
    setBusy(true);
    try {
      onChange(await compressDishPhoto(file));
    } catch (failure) {
      onError?.(sentenceOf(failure, "Could not process dish photo"));
    } finally {
      setBusy(false);
    }
  };
  return (
    <div className={styles.field}>
      {preview ?? (value && <img className={styles.preview} src={value} alt="" />)}
      <span className={styles.label}>{label}</span>
      <Button
        variant="default"
        loading={isBusy}
        leftSection={<ImagePlus size={18} aria-hidden />}
        onClick={() => picker.current?.click()}
      >
        {value ? "Change" : "Upload Photo"}
      </Button>
      {value && (
        <Button variant="subtle" color="gray" onClick={() => onChange(null)}>
          Remove
        </Button>
      )}
      <input
        ref={picker}
        type="file"
        hidden
        accept="image/jpeg,image/png,image/webp"
        aria-label={label}
        onChange={(event) => {
          void take(event.currentTarget.files?.[0]);
          event.currentTarget.value = ""; // so that the same file can be picked again
        }}
      />
    </div>
  );
}
