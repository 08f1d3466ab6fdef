import { AsyncLocalStorage } from 'node:async_hooks';
import type { ModuleId } from '#shared/access/modules.ts';
import type { Permission } from '#shared/access/permissions.ts';

/** What somebody must have to read a stored result; "musteri" also asks for access to customers' files. */
export type Need = ModuleId | Permission;

const noted = new AsyncLocalStorage<Set<Need>>();

/** Says that what is being built for its reader now holds data that take this. */
export function noteNeed(need: Need): void {
  noted.getStore()?.add(need);
}

/** Does the work and gives what was noted meanwhile. */
export async function withNotedNeeds<Result>(
  work: () => Promise<Result>,
): Promise<{ result: Result; needs: Need[] }> {
  const needs = new Set<Need>();
  const result = await noted.run(needs, work);
  return { result, needs: [...needs].sort() };
}
