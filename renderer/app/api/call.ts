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

/** While the temporary company is selected every call says so; the main process then answers from its data. */
export function markTemporaryCompany(selected: boolean): void {
  context = selected ? { gecici: true } : undefined;
}

/** Sends one request and gives its data; a refusal is raised as the `ZvError` that the main process meant. */
export async function callByName(name: string, input: unknown): Promise<unknown> {
  const result = await window.zv.invoke(name, input, context);
  if (!result.ok) throw ZvError.fromShape(result.error);
  return result.data;
}

/** The same, typed from the operation's contract. */
export function call<Name extends OperationName>(
  name: Name,
  input: OperationInput<Name>,
): Promise<OperationOutput<Name>> {
  return callByName(name, input) as Promise<OperationOutput<Name>>;
}
