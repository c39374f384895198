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
