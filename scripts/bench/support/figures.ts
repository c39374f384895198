/** A line of the table that `npm run bench` prints. */
export interface Figure {
  what: string;
  measured: string;
  atMost: string;
  /** Left out where nothing is promised. */
  holds?: boolean;
}
export type Measure = () => Promise<Figure[]>;

export const ms = (value: number): string => `${value < 10 ? value.toFixed(1) : Math.round(value)} ms`;

export const median = (values: readonly number[]): number => percentile(values, 0.5);
export const percentile = (values: readonly number[], share: number): number =>
  values.toSorted((a, b) => a - b)[Math.min(values.length - 1, Math.floor(values.length * share))] ?? 0;
