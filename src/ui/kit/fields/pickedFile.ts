import { Refused } from "../../../shared/refused.ts";
/** Picked files as the page's widgets read them; each fails with the sentence that its form shows. */

export function readAsDataUrl(file: File, failure: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(new Refused("INVALID", failure));
    reader.readAsDataURL(file);
  });
}

export function decodeImage(dataUrl: string, failure: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.onerror = () => reject(new Refused("INVALID", failure));
    image.src = dataUrl;
  });
}
