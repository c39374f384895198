/**
 * For what a booking brings along and nobody waits for: on a slow PC a call to the server takes a third of the time that a
 * bill takes, and the bill is painted first.
 */
export const whenPainted = (): Promise<void> =>
  new Promise((painted) => {
    if (typeof document === "undefined") painted();
    else setTimeout(painted, 400);
  });
