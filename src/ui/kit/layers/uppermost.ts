/** The layers over the page as they lie there, the one on top last. */
const openDialogs = () => [...document.querySelectorAll('[aria-modal="true"]')];

export const isDialogOpen = (): boolean => openDialogs().length > 0;

/** Whether something lies in the layer on top, or on the page while there is none. */
export const isUppermost = (element: Element | null): boolean => openDialogs().at(-1)?.contains(element) ?? true;
