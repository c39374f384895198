/** Single amounts on a purchase document stand ungrouped ("₹1250.50"), its grand total does not. */
export const plain = (amount: number): string => `₹${amount.toFixed(2)}`;
