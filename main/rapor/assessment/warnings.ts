type WarningWriter = (message: string, detail: unknown) => void;

let writer: WarningWriter | undefined;

/** A report goes out although its evaluation failed; the failure is told to this writer. */
export function temelTutarlilikGunlugu(write: WarningWriter): void {
  writer = write;
}

export const warn: WarningWriter = (message, detail) => writer?.(message, detail);
