/** A shop's logo, small enough to travel with every bill: in colour, and in black and white for thermal paper. */
import { Refused } from "../../../shared/refused.ts";
import { decodeImage, readAsDataUrl } from "./pickedFile.ts";

const largestFile = 8 * 1024 * 1024;
const box = { width: 320, height: 180 };
const extensions = ["png", "jpg", "jpeg", "webp", "svg"];
const blackBelowLuma = 172;

export interface ProcessedLogo {
  colorDataUrl: string;
  monoDataUrl: string;
  width: number;
  height: number;
  byteLengthEstimate: number;
}

export async function processLogoImage(file: File | null | undefined): Promise<ProcessedLogo> {
  if (!file) throw new Refused("INVALID", "No file selected.");
  if (file.size > largestFile) {
    const megabytes = (file.size / 1024 / 1024).toFixed(1);
    throw new Refused("INVALID", `Logo file (${megabytes} MB) is too large. Please select an image under 8 MB.`);
  }
  const extension = file.name.split(".").pop()?.toLowerCase() ?? "";
  if (!file.type.toLowerCase().startsWith("image/") && !extensions.includes(extension)) {
    throw new Refused("INVALID", "Unsupported file format. Allowed formats: PNG, JPG, WEBP, SVG.");
  }
  const image = await decodeImage(
    await readAsDataUrl(file, "Failed to read image file from disk."),
    "Unable to decode image. Please select a valid PNG, JPG, WEBP, or SVG logo.",
  );
  const source = {
    width: Math.max(1, image.naturalWidth || image.width || box.width),
    height: Math.max(1, image.naturalHeight || image.height || box.height),
  };
  const scale = Math.min(1, box.width / source.width, box.height / source.height);
  const width = Math.max(1, Math.round(source.width * scale));
  const height = Math.max(1, Math.round(source.height * scale));

  const colour = surface(width, height);
  colour.imageSmoothingEnabled = true;
  colour.imageSmoothingQuality = "high";
  colour.drawImage(image, 0, 0, width, height);
  const colorDataUrl = colour.canvas.toDataURL("image/png");
  return {
    colorDataUrl,
    monoDataUrl: blackAndWhite(image, width, height),
    width,
    height,
    byteLengthEstimate: Math.round((colorDataUrl.length * 3) / 4),
  };
}

/** Transparent parts become paper; every other pixel is ink or paper, as a thermal head knows nothing between. */
function blackAndWhite(image: HTMLImageElement, width: number, height: number): string {
  const paper = surface(width, height);
  paper.fillStyle = "#FFFFFF";
  paper.fillRect(0, 0, width, height);
  paper.drawImage(image, 0, 0, width, height);
  const pixels = paper.getImageData(0, 0, width, height);
  const { data } = pixels;
  for (let at = 0; at < data.length; at += 4) {
    const luma = 0.299 * data[at]! + 0.587 * data[at + 1]! + 0.114 * data[at + 2]!;
    data.fill(luma < blackBelowLuma ? 0 : 255, at, at + 3);
    data[at + 3] = 255;
  }
  paper.putImageData(pixels, 0, 0);
  return paper.canvas.toDataURL("image/png");
}

function surface(width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext("2d");
  if (!context) throw new Error("Canvas 2D context unavailable.");
  return context;
}
