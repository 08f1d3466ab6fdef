import type { z } from 'zod';
import type { ModuleId } from '../access/modules.ts';
import type { Permission } from '../access/permissions.ts';
import './field-messages.ts';

/** The company and the date (or month) whose books a write touches. */
export interface PeriodTarget {
  companyId: string;
  date: string;
}

/** What may be asked under a name, by whom, and what comes back. */
export interface ProcedureContract<
  Name extends string = string,
  Input extends z.ZodType = z.ZodType,
  Output extends z.ZodType = z.ZodType,
> {
  /** Namespace and operation joined by a dot: "companies.list". */
  name: Name;
  /** Turkish sentences that say what the operation does and refuses. */
  description: string;
  input: Input;
  output: Output;
  permission: 'public' | Permission;
  /** The module that must be switched on for the user. */
  module?: ModuleId;
  /** true for every operation that writes. */
  audit?: boolean;
  /** The month that must be open for the write. */
  period?(input: z.output<Input>): PeriodTarget | null;
  /** Why a writing operation has no month to check. */
  periodExempt?: string;
  /** The input fields that the default audit row keeps; without it only the names of the set fields. */
  auditFields?: readonly string[];
  /** The company the call concerns; by default the input's own `companyId`. */
  companyId?(input: z.output<Input>): string | null | undefined;
  /** The fiscal period the call concerns, whose company must be open to the user; by default the input's own `periodId`. */
  periodId?(input: z.output<Input>): string | null | undefined;
  /** Works on what all companies share, so on the main data also while the temporary company is open. */
  sharedData?: boolean;
  allowWhenLocked?: boolean;
  /** Answered while the program still reads most of its services: it needs none of them, nor their write guards. */
  atStart?: boolean;
}

export function defineProcedure<const Name extends string, Input extends z.ZodType, Output extends z.ZodType>(
  contract: ProcedureContract<Name, Input, Output>,
): ProcedureContract<Name, Input, Output> {
  return contract;
}

/** What a handler receives: the payload after defaults, trimming and transforms. */
export type InputOf<C extends ProcedureContract> = z.output<C['input']>;
/** What a handler returns; the output schema then drops what the contract doesn't name. */
export type ResultOf<C extends ProcedureContract> = z.input<C['output']>;
