/** What the records of a business's books have in common. */

/** Whose it is, who wrote it and when: that stays as it is, whatever becomes of the record. */
export interface WrittenRecord {
  id: string;
  businessId: string;
  createdAt: string;
  createdByUserId: string;
  createdByUserName: string;
}

/** A line of an area's audit log. */
export interface AuditRecord {
  id: string;
  businessId: string;
  actorUserId: string;
  actorUserName: string;
  /** One readable sentence. */
  details: string;
  timestamp: string;
}
