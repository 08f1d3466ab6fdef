import type { OperationInput, OperationName, OperationOutput } from '#shared/contracts/registry.ts';
import type { CallContext, IpcResult } from '#shared/contracts/result.ts';
import { ZvError } from '#shared/errors/zv-error.ts';

declare global {
  interface Window {
    /** The bridge: the page's only way out. */
    readonly zv: {
      invoke(name: string, payload?: unknown, context?: CallContext): Promise<IpcResult>;
      on(event: string, listener: (payload: unknown) => void): () => void;
    };
  }
}

let context: CallContext | undefined;

/** The running pieces of long work, and the key with which they go on behind a lock. */
let piecesOfWork = 0;
let workKey: string | undefined;

const RECORD_ID = /^[0-7][0-9A-HJKMNP-TV-Z]{25}$/;

export const isRecordId = (value: unknown): boolean => typeof value === 'string' && RECORD_ID.test(value);

/** What a call does, and with which records: that it succeeds with others puts no refusal right. */
function stepOf(name: string, input: unknown): string {
  const values = typeof input === 'object' && input !== null ? Object.values(input).flat() : [];
  return [name, ...values.filter(isRecordId)].join(' ');
}

/** The step that was refused with this error. */
const refusedBy = new WeakMap<object, string>();
/** What is to be done once a step has succeeded after a refusal. */
const onSuccess = new Map<string, Set<() => void>>();

/** Runs once what was refused with the error has succeeded; false when no call was. */
export function afterSuccess(error: object, run: () => void): boolean {
  const refused = refusedBy.get(error);
  if (refused === undefined) return false;
  onSuccess.set(refused, (onSuccess.get(refused) ?? new Set()).add(run));
  return true;
}

/** While the temporary company is selected every call says so; the main process then answers from its data. */
export function markTemporaryCompany(selected: boolean): void {
  context = selected ? { gecici: true } : undefined;
}

/** Sends one request and gives its data; a refusal is raised as the `ZvError` that the main process meant. */
export async function callByName(name: string, input: unknown): Promise<unknown> {
  const step = stepOf(name, input);
  const result = await window.zv.invoke(name, input, workKey ? { ...context, work: workKey } : context);
  if (!result.ok) {
    const error = ZvError.fromShape(result.error);
    refusedBy.set(error, step);
    throw error;
  }
  const waiting = onSuccess.get(step) ?? [];
  onSuccess.delete(step);
  for (const run of waiting) run();
  return result.data;
}

/** The same, typed from the operation's contract. */
export function call<Name extends OperationName>(
  name: Name,
  input: OperationInput<Name>,
): Promise<OperationOutput<Name>> {
  return callByName(name, input) as Promise<OperationOutput<Name>>;
}

let holdOpen: () => () => void = () => () => {};

/** Such work ends with the window and the session: `hold` keeps both open, until the function that it gives is called. */
export function holdWhileWorking(hold: () => () => void): void {
  holdOpen = hold;
}

/** Does work of many calls that a user leaves running: like a job, it goes on when the session locks itself meanwhile. */
export async function goingOnWhenLocked<Result>(work: () => Promise<Result>): Promise<Result> {
  // Without its key the work is done as well, but a lock stops it.
  const given = await call('auth.workKey', {}).catch(() => null);
  workKey = given?.key ?? workKey;
  piecesOfWork++;
  const letGo = holdOpen();
  try {
    return await work();
  } finally {
    letGo();
    piecesOfWork--;
    if (!piecesOfWork) workKey = undefined;
  }
}
