/** Empty for what is no address at all. */
export const originOf = (url: string): string => (URL.canParse(url) ? new URL(url).origin : "");
