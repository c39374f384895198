import type { PlatformActor } from "../../engines/operations/actors.ts";
import type { ViewActor } from "../../ui/page/view.ts";

/** The signed-in person as an operations engine knows them: on the whole platform, with what their console needs. */
export const platformActor = (person: ViewActor, permissions: readonly string[]): PlatformActor => ({
  id: person.id,
  name: person.name,
  email: person.email,
  role: person.role,
  scope: "PLATFORM",
  permissions,
});
