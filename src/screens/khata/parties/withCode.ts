/** "Meera Jain (CUS-00001)"; whom only the counter's khata knows has no code. */
export const withCode = (name: string, code: string): string => (code ? `${name} (${code})` : name);
