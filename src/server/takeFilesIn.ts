/** A server that has got a database takes in what it kept in files before, once, and keeps the files aside. */
import { isDatabaseConfigured } from "../db/client.ts";
import { takeRestaurantFilesIn } from "./restaurant/books/takeFilesIn.ts";
import { takeDocumentsIn } from "./shopDocuments.ts";
import { takeLinksIn } from "./whatsapp/link/keys.ts";

export async function takeFilesIn(): Promise<void> {
  if (!isDatabaseConfigured) return;
  await takeRestaurantFilesIn();
  await takeDocumentsIn();
  await takeLinksIn();
}
