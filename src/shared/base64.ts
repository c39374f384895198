/** Bytes as text, and back: the alphabet with "+" and "/" and with padding. */
export function bytesToBase64(bytes: Uint8Array): string {
  let binary = "";
  for (const byte of bytes) binary += String.fromCharCode(byte);
  return btoa(binary);
}

/** Throws for any other text; the browser's own reader lets blanks and missing padding pass. */
export function base64ToBytes(text: string): Uint8Array {
  if (text.length % 4 || !/^[A-Za-z0-9+/]*={0,2}$/.test(text)) throw new Error("This is no Base64 text.");
  return Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0));
}
