/** "North Indian, , Biryani," is North Indian and Biryani. */
export const cuisinesIn = (text: string): string[] =>
  text
    .split(",")
    .map((name) => name.trim())
    .filter(Boolean);
