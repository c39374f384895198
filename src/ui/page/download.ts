/** Hands a file to the person at the page; it goes the browser's own way to the downloads. */
export function downloadFile(name: string, content: BlobPart, type: string): void {
  const address = URL.createObjectURL(new Blob([content], { type }));
  const link = document.createElement("a");
  link.href = address;
  link.download = name;
  document.body.append(link);
  link.click();
  link.remove();
  // Some browsers begin to read only after the click has ended.
  setTimeout(() => URL.revokeObjectURL(address), 10_000);
}

/** Without the byte-order mark, spreadsheets show Hindi names of a CSV file as garbage. */
export const downloadText = (name: string, text: string, type = "text/csv;charset=utf-8;"): void =>
  downloadFile(name, type.startsWith("text/csv") ? `\uFEFF${text}` : text, type);

export const downloadJson = (name: string, value: unknown): void =>
  downloadFile(name, JSON.stringify(value, null, 2), "application/json");
