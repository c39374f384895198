/**
 * Takes the cursor to what has to be put right, once the fields have been drawn with their sentences; a field in a folded
 * answer is unfolded.
 */
export function showFirstFault(form: HTMLFormElement | null): void {
  setTimeout(() => {
    const field = form?.querySelector<HTMLElement>('[aria-invalid="true"]');
    const folded = field?.closest("details");
    if (folded) folded.open = true;
    field?.focus();
  });
}
