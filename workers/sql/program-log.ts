/**
 * Hands log lines to the sink once one is set; earlier lines are dropped.
 */
export type ProgramLog = (level: 'uyari' | 'hata', message: string, detail: string | null) => void;

let sink: ProgramLog | undefined;

/** Each thread has its own. */
export function setProgramLogSink(log: ProgramLog): void {
  sink = log;
}

export const programLog: ProgramLog = (...line) => sink?.(...line);
