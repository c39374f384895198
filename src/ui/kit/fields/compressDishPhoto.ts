/** Dish photos travel inside the menu to every device, so they are kept small. */
import { Refused } from "../../../shared/refused.ts";
import { decodeImage, readAsDataUrl } from "./pickedFile.ts";

const largestFile = 8 * 1024 * 1024;
const longestSide = 220;

/** A picked image file as a small JPEG data URL; fails with a sentence that can be shown. */
export async function compressDishPhoto(file: File | null | undefined): Promise<string> {
  if (!file) throw new Refused("INVALID", "No image selected.");
  if (file.size > largestFile) throw new Refused("INVALID", "Image size must be under 8 MB.");
  const original = await readAsDataUrl(file, "Failed to read image file.");
  const image = await decodeImage(original, "Invalid image format.");
  const { width, height } = fitWithin(image.naturalWidth, image.naturalHeight, longestSide);

  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const surface = canvas.getContext("2d");
  if (!surface) return original;
  surface.drawImage(image, 0, 0, width, height);
  return canvas.toDataURL("image/jpeg", 0.78);
}

/** Shrinks to the longest side allowed, keeping the proportion; never enlarges and never reaches 0. */
export function fitWithin(width: number, height: number, longest: number): { width: number; height: number } {
  const scaled = (side: number, other: number) => Math.max(1, Math.round((side * longest) / other));
  if (width <= longest && height <= longest) return { width: Math.max(1, width), height: Math.max(1, height) };
  return width >= height
    ? { width: longest, height: scaled(height, width) }
    : { width: scaled(width, height), height: longest };
}
