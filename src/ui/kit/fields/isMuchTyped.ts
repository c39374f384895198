/** So many fields nobody types a second time without being annoyed; who is about to lose them is asked first. */
export const isMuchTyped = (fields: number): boolean => fields >= 3;
