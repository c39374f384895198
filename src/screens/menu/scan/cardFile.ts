/** The file of a menu card as the scan wants it. */
import { Refused } from "../../../shared/refused.ts";
import { readAsDataUrl } from "../../../ui/kit/fields/pickedFile.ts";

const largestFile = 8 * 1024 * 1024;

export interface CardFile {
  fileBase64: string;
  mimeType: string;
}

/** Fails with a sentence that can be shown. */
export async function readCardFile(file: File): Promise<CardFile> {
  if (file.size > largestFile) throw new Refused("INVALID", "File size must be under 8 MB.");
  const mimeType = file.type || (/\.pdf$/i.test(file.name) ? "application/pdf" : "image/jpeg");
  const dataUrl = await readAsDataUrl(file, "Failed to read selected file.");
  return { fileBase64: dataUrl.slice(dataUrl.indexOf(",") + 1), mimeType };
}
