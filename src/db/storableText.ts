/** A zero character or half an emoji, from a broken scanner or a file: the database refuses it with all that came along. */
const unstorable = /\0|\p{Surrogate}/gu;

export const storableText = (text: string): string => text.replace(unstorable, "\ufffd");
