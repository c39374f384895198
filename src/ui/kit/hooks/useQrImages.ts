import { useEffect, useState } from "react";

/** A code for each address, drawn one after the other; the images before stay until all new ones are there. */
export function useQrImages(addresses: readonly string[], isWanted: boolean): ReadonlyMap<string, string> {
  const [images, setImages] = useState<ReadonlyMap<string, string>>(new Map());
  const wanted = isWanted ? addresses.join("\n") : "";
  useEffect(() => {
    if (!wanted) return;
    let isOvertaken = false;
    void drawAll(wanted.split("\n"), () => isOvertaken).then((drawn) => {
      if (!isOvertaken) setImages(drawn);
    });
    return () => {
      isOvertaken = true;
    };
  }, [wanted]);
  return images;
}

async function drawAll(addresses: readonly string[], isOvertaken: () => boolean): Promise<Map<string, string>> {
  const drawn = new Map<string, string>();
  for (const address of addresses) {
    if (isOvertaken()) break;
    try {
      const { toDataURL } = await import("qrcode");
      drawn.set(address, await toDataURL(address, look));
    } catch (error) {
      console.warn(`[TABLES] No code could be drawn for ${address}.`, error);
    }
  }
  return drawn;
}

const look = {
  width: 320,
  margin: 2,
  errorCorrectionLevel: "M",
  color: { dark: "#0F172A", light: "#FFFFFF" },
} as const;
