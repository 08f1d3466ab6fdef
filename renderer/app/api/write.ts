import type { z } from 'zod';
import type { ProcedureContract } from '#shared/contracts/define.ts';
import type { OperationInput, OperationName } from '#shared/contracts/registry.ts';
import { useApiMutation } from './hooks.ts';

/** The contract of an operation that writes a record. */
export interface Write extends Pick<ProcedureContract, 'permission' | 'module'> {
  name: OperationName;
  input: z.ZodType<OperationInput<OperationName>>;
}

/** Sends values that a form or a dialog has put together; the contract itself gives them their type. */
export function useWrite({ name, input }: Write): (values: unknown) => Promise<unknown> {
  const { mutateAsync } = useApiMutation(name);
  return (values) => mutateAsync(input.parse(values));
}
