import { useEffect } from "react";
import { whenBooksOpen } from "../../utils/documents/index.ts";

/** Wherever the counter's stock is shown or sold: the products of the catalogue have their place on its shelf, too. */
export function useOpenShelf(businessId: string): void {
  useEffect(() => {
    void whenBooksOpen()
      .then(() => import("../../engines/account/shelf.ts"))
      .then(({ openShelf }) => openShelf(businessId));
  }, [businessId]);
}
