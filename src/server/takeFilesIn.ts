/** A server that has got a database takes in what it kept in files before, once, and keeps the files aside. */
import { isDatabaseConfigured } from "../db/client.ts";
import { takeRestaurantFilesIn } from "./restaurant/books/takeFilesIn.ts";

export async function takeFilesIn(): Promise<void> {
  if (isDatabaseConfigured) await takeRestaurantFilesIn();
}
