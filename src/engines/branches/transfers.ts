/**
 * Goods on their way from one branch to another: asked for, allowed, sent, received. They leave one shelf and reach the
 * other through the stock movements, so the pieces of all branches together never change but for those on the road.
 */
import { nowIso } from "../../shared/clock.ts";
import { newId, randomNumber } from "../../shared/ids.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { refused } from "../../shared/refused.ts";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import { inventoryEngine, type StockMovementRequest } from "../inventory/index.ts";
import { logBranchAudit, transfers } from "./books.ts";
import { getBranchById } from "./branches.ts";
import type {
  BranchEventType,
  NewTransfer,
  StockTransfer,
  StockTransferItem,
  TransferOutcome,
  TransferStatus,
} from "./types.ts";

/**
 * Newest first, because createStockTransfer puts each new transfer at the front.
 */
export const listStockTransfers = (businessId: string): readonly StockTransfer[] => transfers.read(businessId);

export const getStockTransferById = (businessId: string, transferId: string): StockTransfer | null =>
  transfers.read(businessId).find((transfer) => transfer.transferId === transferId) ?? null;

/**
 * Writes down the wish and moves no stock: that starts with dispatching. Both branches must belong
 * to the business, and a refusal leaves the books untouched.
 */
export function createStockTransfer(input: NewTransfer): TransferOutcome {
  const { businessId, sourceBranchId, destinationBranchId, items, requestedBy, requestedByName, notes } = input;
  if (!businessId || !sourceBranchId || !destinationBranchId)
    return refused("INCOMPLETE", "Business ID, source branch, and destination branch are required.");
  const source = getBranchById(businessId, sourceBranchId);
  const destination = getBranchById(businessId, destinationBranchId);
  if (!source || !destination)
    return refused("NOT_FOUND", "Source or destination branch not found in this business tenant.");
  if (sourceBranchId === destinationBranchId)
    return refused("SAME_BRANCH", "Source and destination branch cannot be the same.");
  if (!items?.length) return refused("NO_ITEMS", "Transfer must contain at least one item.");
  // The test is turned round so that NaN and Infinity fail along with zero and negative numbers. A
  // fraction such as 0.5 passes. The first wrong line is the one named in the message.
  const wrong = items.find(({ quantityRequested }) => !(Number.isFinite(quantityRequested) && quantityRequested > 0));
  if (wrong) return refused("QUANTITY", `Invalid quantity for product ${wrong.productName}. Must be > 0.`);

  const known = transfers.read(businessId);
  const now = nowIso();
  // Lets the number generator recognise transfer numbers that this business has already used.
  const numbers = new Set(known.map(({ transferNumber }) => transferNumber));
  // An explicit false alone makes a draft. Leaving autoRequest out sends the transfer off as
  // REQUESTED.
  const isDraft = input.autoRequest === false;
  // Branch names are copied in, so the transfer goes on showing the names of the day it was made,
  // even after a branch is renamed. The approved quantity starts equal to the requested one, while
  // dispatched and received stay 0 until those steps are taken.
  const transfer: StockTransfer = {
    transferId: newId("trf", 4),
    businessId,
    transferNumber: randomNumber(`TRF-${new Date(now).getFullYear()}-`, (number) => numbers.has(number)),
    sourceBranchId,
    sourceBranchName: source.name,
    destinationBranchId,
    destinationBranchName: destination.name,
    status: isDraft ? "DRAFT" : "REQUESTED",
    items: items.map(({ productId, productName, productSku, quantityRequested, unitCost = 0, unitCode = "PCS" }) => ({
      productId,
      productName,
      productSku,
      quantityRequested,
      quantityApproved: quantityRequested,
      quantityDispatched: 0,
      quantityReceived: 0,
      unitCost,
      unitCode,
    })),
    requestedBy,
    requestedByName,
    requestedAt: now,
    notes,
    createdAt: now,
    updatedAt: now,
  };
  transfers.advance(businessId, prepend(transfer, known));
  const way = `from ${source.name} to ${destination.name} (${items.length} items)`;
  // Logged under the source branch, as approval and dispatch are later. Receipt is the step logged
  // under the destination.
  logBranchAudit({
    businessId,
    eventType: isDraft ? "STOCK_TRANSFER_CREATED" : "STOCK_TRANSFER_REQUESTED",
    actorId: requestedBy,
    actorName: requestedByName,
    branchId: sourceBranchId,
    transferId: transfer.transferId,
    details: `Created transfer ${transfer.transferNumber} ${way}`,
    after: transfer,
  });
  return { success: true, transfer };
}

interface Actor {
  id: string;
  name: string;
}

/**
 * Accepts drafts as well as requests, so a draft need not be requested first. It records who
 * approved and when, and leaves the quantities and the stock alone.
 */
export const approveStockTransfer = (
  businessId: string,
  transferId: string,
  actorId = "usr_admin",
  actorName = "Admin Manager",
): Promise<TransferOutcome> =>
  takeInTurn(businessId, transferId, (transfer) => {
    const { status, sourceBranchId, transferNumber } = transfer;
    if (status !== "REQUESTED" && status !== "DRAFT")
      return refused("STATUS", `Cannot approve transfer in status ${status}.`);
    const approved = { approvedBy: actorId, approvedByName: actorName, approvedAt: nowIso() };
    return advanced(transfer, { status: "APPROVED", ...approved }, { id: actorId, name: actorName }, [
      "STOCK_TRANSFER_APPROVED",
      sourceBranchId,
      `Approved stock transfer ${transferNumber}`,
    ]);
  });

/**
 * Takes the goods off the source's stock. From here until receipt they are on the road and count
 * in neither branch.
 */
export const dispatchStockTransfer = (
  businessId: string,
  transferId: string,
  actorId = "usr_admin",
  actorName = "Dispatch Officer",
): Promise<TransferOutcome> =>
  takeInTurn(businessId, transferId, (transfer) => {
    const { status, sourceBranchId, transferNumber } = transfer;
    if (status !== "APPROVED")
      return refused("STATUS", `Transfer must be in APPROVED state to dispatch. Current: ${status}`);
    const actor = { id: actorId, name: actorName };
    // An approved quantity of 0 falls back to the requested one. With 10 requested and 10
    // approved, 10 are dispatched. These are copies: the stored transfer keeps its old lines until
    // the movement has been accepted.
    const sent = transfer.items.map((item) => ({
      ...item,
      quantityDispatched: item.quantityApproved || item.quantityRequested,
    }));
    // The stock moves before the status does. If the movement is refused, the transfer is still
    // APPROVED with nothing dispatched, and the step can be tried again.
    const refusal = moveGoods(transfer, sent, "OUT", actor);
    if (refusal) return refusal;
    const dispatched = { dispatchedBy: actorId, dispatchedByName: actorName, dispatchedAt: nowIso() };
    return advanced(transfer, { status: "IN_TRANSIT", items: sent, ...dispatched }, actor, [
      "STOCK_TRANSFER_DISPATCHED",
      sourceBranchId,
      `Dispatched stock transfer ${transferNumber} in-transit. Source stock debited.`,
    ]);
  });

/**
 * The last step: it adds the goods to the destination's stock. No step here accepts the status
 * RECEIVED, so the transfer is finished afterwards.
 */
export const receiveStockTransfer = (
  businessId: string,
  transferId: string,
  actorId = "usr_admin",
  actorName = "Receiving Officer",
): Promise<TransferOutcome> =>
  takeInTurn(businessId, transferId, (transfer) => {
    const { status, destinationBranchId, transferNumber } = transfer;
    if (status !== "IN_TRANSIT") return refused("STATUS", `Transfer must be IN_TRANSIT to receive. Current: ${status}`);
    const actor = { id: actorId, name: actorName };
    // What was dispatched counts as received in full: 10 sent are 10 received. The approved and
    // requested quantities step in just where the dispatched one is 0 or missing.
    const arrived = transfer.items.map((item) => ({
      ...item,
      quantityReceived: item.quantityDispatched || item.quantityApproved || item.quantityRequested,
    }));
    // As with dispatching, a refusal returns before the status changes, so the transfer stays
    // IN_TRANSIT and can be received later.
    const refusal = moveGoods(transfer, arrived, "IN", actor);
    if (refusal) return refusal;
    const received = { receivedBy: actorId, receivedByName: actorName, receivedAt: nowIso() };
    return advanced(transfer, { status: "RECEIVED", items: arrived, ...received }, actor, [
      "STOCK_TRANSFER_RECEIVED",
      destinationBranchId,
      `Received stock transfer ${transferNumber}. Destination stock credited.`,
    ]);
  });

/** Goods must not leave or arrive twice: the step starts from what other windows have done with the transfer. */
const takeInTurn = (
  businessId: string,
  transferId: string,
  step: (transfer: StockTransfer) => TransferOutcome,
): Promise<TransferOutcome> =>
  bookAndSave(businessId, undefined, () => {
    // Read inside the callback and not before it, so that the step sees the status as it is when
    // its turn comes. A second dispatch then finds IN_TRANSIT and is refused by its own status
    // check, before it touches any stock.
    const transfer = getStockTransferById(businessId, transferId);
    return transfer ? step(transfer) : refused("NOT_FOUND", "Transfer not found.");
  });

/** All lines move, or none when one is refused. */
function moveGoods(
  transfer: StockTransfer,
  items: readonly StockTransferItem[],
  direction: "OUT" | "IN",
  actor: Actor,
): TransferOutcome | undefined {
  // Gives undefined when the goods have moved and a refusal when they have not, so callers can
  // hand a refusal straight on.
  const { businessId, transferNumber, sourceBranchId, sourceBranchName } = transfer;
  const isOut = direction === "OUT";
  // One request for each line. The direction decides the branch, the quantity and the movement
  // type together: OUT takes the dispatched quantity from the source, IN adds the received
  // quantity to the destination. Callers must therefore fill in that quantity first. The transfer
  // number serves as reference both ways, which ties the two movements together.
  const requests = items.map(
    (item): StockMovementRequest => ({
      businessId,
      productId: item.productId,
      productName: item.productName,
      productSku: item.productSku,
      locationId: isOut ? sourceBranchId : transfer.destinationBranchId,
      quantity: isOut ? item.quantityDispatched : item.quantityReceived,
      movementType: isOut ? "TRANSFER_OUT" : "TRANSFER_IN",
      direction,
      unitCode: item.unitCode,
      unitCost: item.unitCost,
      referenceType: "STOCK_TRANSFER",
      referenceId: transferNumber,
      reason: isOut
        ? `Inter-branch dispatch to ${transfer.destinationBranchName}`
        : `Inter-branch receipt from ${sourceBranchName}`,
      notes: `Transfer #${transferNumber}`,
      createdByUserId: actor.id,
      createdByUserName: actor.name,
      // What was counted wrong at the source must not hold up the van.
      ...(isOut && { allowNegativeOverride: true }),
    }),
  );
  const outcome = inventoryEngine.recordStockMovements(businessId, requests);
  if (outcome.success) return undefined;
  const what = isOut ? "deduct" : "add";
  // Names all lines of the transfer, not just the one that was refused; the reason itself comes
  // from the stock engine's error.
  const names = items.map(({ productName }) => productName).join(", ");
  return refused("STOCK", `Failed to ${what} stock for ${names}: ${outcome.error}`);
}

/**
 * The common end of approving, dispatching and receiving: it stores the new state and logs it with
 * the old one beside it. It checks nothing itself, so the status must have been tested, and the
 * goods moved, before it is called.
 */
function advanced(
  before: StockTransfer,
  changes: Partial<StockTransfer> & { status: TransferStatus },
  actor: Actor,
  [eventType, branchId, details]: [eventType: BranchEventType, branchId: string, details: string],
): TransferOutcome {
  const { businessId, transferId } = before;
  const transfer = { ...before, ...changes, updatedAt: nowIso() };
  // The list is read again here, so the changed transfer goes into the list as it stands now and
  // keeps the other transfers in it.
  transfers.advance(businessId, replaced(transfers.read(businessId), before, transfer));
  logBranchAudit({
    businessId,
    eventType,
    actorId: actor.id,
    actorName: actor.name,
    branchId,
    transferId,
    details,
    before,
    after: transfer,
  });
  return { success: true, transfer };
}
