/** The sign-in dialog for the website's own page, which has neither the shop's books nor its widgets until then. */
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { PageProviders } from "../../ui/page/providers/index.tsx";
import type { PageProps } from "../../ui/page/view.ts";
import { openBooks } from "./openBooks.ts";
import { Page } from "./Page.tsx";

export async function fetchSignIn() {
  await openBooks();
  return { default: SignInOverWebsite };
}

const SignInOverWebsite = (props: PageProps["sign-in"]) => (
  <PageProviders>
    <KitProvider>
      <Page id="sign-in" props={props} />
    </KitProvider>
  </PageProviders>
);
