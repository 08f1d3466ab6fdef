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

/** The operation that refused with this error. */
const refusedBy = new WeakMap<object, string>();
/** What is to be done once an operation has succeeded after a refusal. */
const onSuccess = new Map<string, Set<() => void>>();

/** Takes the step once the operation that raised the error has succeeded; false when none did. */
export function afterSuccess(error: object, step: () => void): boolean {
  const name = refusedBy.get(error);
  if (name === undefined) return false;
  onSuccess.set(name, (onSuccess.get(name) ?? new Set()).add(step));
  return true;
}

/** While the temporary company is selected every call says so; the main process then answers from its data. */
export function markTemporaryCompany(selected: boolean): void {
  context = selected ? { gecici: true } : undefined;
}

/** Sends one request and gives its data; a refusal is raised as the `ZvError` that the main process meant. */
export async function callByName(name: string, input: unknown): Promise<unknown> {
  const result = await window.zv.invoke(name, input, context);
  if (!result.ok) {
    const error = ZvError.fromShape(result.error);
    refusedBy.set(error, name);
    throw error;
  }
  const steps = onSuccess.get(name) ?? [];
  onSuccess.delete(name);
  for (const step of steps) step();
  return result.data;
}

/** The same, typed from the operation's contract. */
export function call<Name extends OperationName>(
  name: Name,
  input: OperationInput<Name>,
): Promise<OperationOutput<Name>> {
  return callByName(name, input) as Promise<OperationOutput<Name>>;
}
