import { openDocuments } from "../../utils/documents/index.ts";

/** Opens what the shop has stored. A closed window may have left changes of books whose screens come much later. */
export const openBooks = (): Promise<void> => openDocuments(() => import("../../engines/allBooks.ts"));
