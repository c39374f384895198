/** What to do when something is lost, in the order in which it is done. */

export type RecoveryScenario =
  "DATA_CORRUPTION" | "ACCIDENTAL_PURGE" | "INFRASTRUCTURE_OUTAGE" | "RANSOMWARE_SECURITY_BREACH";

/**
 * Shared with the protection targets, so that a runbook and a target rank urgency on the same
 * scale.
 */
export type ResilienceTier = "TIER_0_MISSION_CRITICAL" | "TIER_1_BUSINESS_ESSENTIAL";

/**
 * One recovery plan for one kind of loss. `getRunbookById` finds it by `id`, and `getRunbooks` by
 * `scenario` and `tier`; the other fields are for the people who carry it out.
 */
export interface ResilienceRunbook {
  id: string;
  code: string;
  title: string;
  scenario: RecoveryScenario;
  tier: ResilienceTier;
  isActive: boolean;
  /**
   * What must be at hand before the first step. These are sentences for a reader; nothing here
   * checks them.
   */
  prerequisites: readonly string[];
  communicationProtocol: string;
  /**
   * The position in the array is the order of work, as the steps carry no number of their own. The
   * minutes belong to the single step: the runbook for damaged books has 2 + 2 + 3 + 3 + 5, so 15
   * minutes when done one after another.
   */
  steps: readonly { title: string; responsibleRole: string; estimatedDurationMinutes: number }[];
}

/**
 * Lets a step be written on one line. The order of the arguments matters: title and role are both
 * strings, so swapping them would still compile.
 */
const step = (title: string, responsibleRole: string, estimatedDurationMinutes: number) => ({
  title,
  responsibleRole,
  estimatedDurationMinutes,
});

/**
 * Ids must stay unique, because the lookup by id stops at the first match. Within a runbook, steps
 * that save the present state have to stay ahead of those that replace it: for damaged books the
 * current state is backed up before the restore, and for deleted records today's books are backed
 * up first. Restoring earlier would overwrite what those copies are meant to keep.
 */
const CANONICAL_RUNBOOKS: readonly ResilienceRunbook[] = [
  {
    id: "runbook_corrupt_01",
    code: "RB-DATA-01",
    title: "Books are damaged or do not add up",
    scenario: "DATA_CORRUPTION",
    tier: "TIER_0_MISSION_CRITICAL",
    isActive: true,
    prerequisites: ["A backup from before the damage", "The shop's owner or an admin at the counter"],
    communicationProtocol: "Tell the shop at once which day's bills are in question, and again when they are back.",
    steps: [
      step("Stop billing on the damaged device; bill on another one or on paper", "SHOP_OWNER", 2),
      step("Take a backup of the books as they are, so that nothing is lost by the repair", "SHOP_OWNER", 2),
      step("Verify the newest backup from before the damage", "PLATFORM_OPERATOR", 3),
      step("Look at the restore's preview and compare the day's totals", "PLATFORM_OPERATOR", 3),
      step("Restore, then compare bills, khata and stock with paper", "SHOP_OWNER", 5),
    ],
  },
  {
    id: "runbook_ransom_02",
    code: "RB-SEC-02",
    title: "A device is taken over or its files are locked",
    scenario: "RANSOMWARE_SECURITY_BREACH",
    tier: "TIER_0_MISSION_CRITICAL",
    isActive: true,
    prerequisites: ["A backup that lies on another device", "A clean counter PC or phone"],
    communicationProtocol: "Speak by telephone only: whoever holds the device may read its messages.",
    steps: [
      step("Take the device off the network and leave it switched on", "SHOP_OWNER", 1),
      step("End all sessions of the shop and change the owner's password", "PLATFORM_SECURITY_ADMIN", 4),
      step("Sign in on a clean device and restore the newest sound backup", "PLATFORM_OPERATOR", 8),
      step("Give each member of the staff a new PIN", "SHOP_OWNER", 10),
      step("Keep the old device for the investigation", "PLATFORM_SECURITY_ADMIN", 5),
    ],
  },
  {
    id: "runbook_outage_03",
    code: "RB-INFRA-03",
    title: "The server does not answer",
    scenario: "INFRASTRUCTURE_OUTAGE",
    tier: "TIER_0_MISSION_CRITICAL",
    isActive: true,
    prerequisites: ["A second server with the same database and secrets"],
    communicationProtocol: "Tell shops that billing goes on without the server, and what waits until it is back.",
    steps: [
      step("Check the database's health and free disk space", "PLATFORM_OPERATOR", 2),
      step("Start another server and put it behind the balancer", "PLATFORM_OPERATOR", 5),
      step("Watch the devices' waiting entries arrive", "PLATFORM_OPERATOR", 5),
      step("Write down what failed, and open an incident", "PLATFORM_OPERATOR", 10),
    ],
  },
  {
    id: "runbook_purge_05",
    code: "RB-TENANT-05",
    title: "Records were deleted by mistake",
    scenario: "ACCIDENTAL_PURGE",
    tier: "TIER_1_BUSINESS_ESSENTIAL",
    isActive: true,
    prerequisites: ["The names of the lost records", "A backup from before the deletion"],
    communicationProtocol: "Agree with the owner what comes back before anything is restored.",
    steps: [
      step("Look for the records in the recycle bin and take them back from there", "SHOP_OWNER", 2),
      step("Otherwise find the newest backup that still holds them", "PLATFORM_OPERATOR", 3),
      step("Take a backup of today's books before they are replaced", "SHOP_OWNER", 2),
      step("Restore, and enter anew what was booked since that backup", "SHOP_OWNER", 20),
    ],
  },
];

/**
 * A condition that is left out lets everything through, and two conditions must both hold. Without
 * a filter all four runbooks come back, in the order of the list; "TIER_0_MISSION_CRITICAL" gives
 * three. That tier together with "ACCIDENTAL_PURGE" gives an empty array. The array is new on each
 * call, but the runbooks in it are the shared ones, so a change to one would show everywhere.
 */
export const getRunbooks = (
  filter: { scenario?: RecoveryScenario; tier?: ResilienceTier } = {},
): readonly ResilienceRunbook[] =>
  CANONICAL_RUNBOOKS.filter(
    ({ scenario, tier }) =>
      (!filter.scenario || scenario === filter.scenario) && (!filter.tier || tier === filter.tier),
  );

/**
 * Expects the `id`, such as "runbook_outage_03", and not the `code` "RB-INFRA-03". An unknown id
 * gives undefined, which the caller has to handle.
 */
export const getRunbookById = (id: string): ResilienceRunbook | undefined =>
  CANONICAL_RUNBOOKS.find((runbook) => runbook.id === id);
