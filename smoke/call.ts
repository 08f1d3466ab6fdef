import type { Core } from '#main/start/core.ts';
import type { OperationInput, OperationName, OperationOutput } from '#shared/contracts/registry.ts';

/** Calls an operation as the window would; a refusal ends the step with `failure` and its reason. */
export async function call<Name extends OperationName>(
  core: Pick<Core, 'router'>,
  failure: string,
  name: Name,
  input: OperationInput<Name>,
): Promise<OperationOutput<Name>> {
  const result = await core.router.dispatch(name, input);
  if (!result.ok) throw new Error(`${failure}: ${result.error.message}`);
  return result.data as OperationOutput<Name>;
}
