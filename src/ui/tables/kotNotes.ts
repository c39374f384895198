/** What guests ask the kitchen for most; one tap adds it to a ticket's note. */
export const KOT_QUICK_NOTES = ["Less Spicy", "Extra Butter", "No Onion/Garlic", "Jain", "Extra Gravy"] as const;

export const withQuickNote = (note: string, added: string): string => (note.trim() ? `${note}, ${added}` : added);
