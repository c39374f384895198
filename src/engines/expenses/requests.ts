/** What a posting and its undoing have in common: who asks, and the fault that a rehearsal wants. */
import type { ExpenseActor, ExpenseFinalizeRequest } from "./types.ts";

type Asker = Pick<ExpenseFinalizeRequest, "actorUserId" | "actorUserName" | "actorRole">;

export const actorOf = ({ actorUserId, actorUserName, actorRole }: Asker): ExpenseActor => ({
  userId: actorUserId ?? "usr_sys_01",
  userName: actorUserName ?? "Client Admin",
  role: actorRole ?? "CLIENT_ADMIN",
});

/** When a record was made and by whom, as each of them carries it. */
export const madeBy = ({ now, actor }: { now: string; actor: ExpenseActor }) => ({
  createdAt: now,
  createdByUserId: actor.userId,
  createdByUserName: actor.userName,
});

/** Fails at the stage that the request names: nothing of what was written before may stay. */
export const failWhereAsked =
  <Stage extends string>({ forceFailAtStage }: { forceFailAtStage?: Stage }) =>
  (stage: NoInfer<Stage>): void => {
    if (forceFailAtStage === stage) throw new Error(`Simulated failure at ${stage} stage for rollback verification`);
  };
