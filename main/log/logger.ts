/** The technical log. Writing to it never fails its caller. */
export interface Logger {
  /** The folder of the daily files. */
  dir: string;
  info(message: string, detail?: unknown): void;
  warn(message: string, detail?: unknown): void;
  error(message: string, detail?: unknown): void;
}
