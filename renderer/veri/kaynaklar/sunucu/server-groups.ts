// The connections that the user's companies already have, one for each server.
import { useQueries } from '@tanstack/react-query';
import { errorMessage } from '#kit/messages/error-text.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { type AccountingProgram, isSqlProgram, KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { compareText } from '#shared/text/folding.ts';
import { queryOf } from '../../../app/api/hooks.ts';
import { targetOfSource } from './target.ts';

/**
 * `hasSecret` speaks of `reference`: the two are only changed together.
 */
export interface ServerGroup {
  key: string;
  label: string;
  program: AccountingProgram;
  /** The source whose connection is used again. */
  reference: DataSource;
  /** Those that have a source, in upper case. */
  databases: Set<string>;
  hasSecret: boolean;
}

/**
 * Takes only live sources of SQL programs. A group's label and program come from its first source,
 * and the groups are returned in the order of their labels.
 */
export function groupSources(sources: readonly DataSource[]): ServerGroup[] {
  const groups = new Map<string, ServerGroup>();
  for (const source of sources.filter(
    ({ accessMode, program }) => accessMode === 'canli' && isSqlProgram(program),
  )) {
    const key = source.serverKey;
    const { program, programGroup, database, hasSecret } = source;
    const label =
      programGroup?.label ?? `${KAYNAK_PROGRAM_LABELS[program]} · ${targetOfSource(source).label}`;
    const group = groups.get(key) ?? {
      key,
      label,
      program,
      reference: source,
      databases: new Set<string>(),
      hasSecret,
    };
    if (database) group.databases.add(database.toUpperCase());
    // The first source that has a secret takes over as reference, and later ones don't displace
    // it: of A without, B with and C with a secret, B stays. The copy shares the same `databases`
    // set, so the names gathered so far are kept.
    groups.set(key, hasSecret && !group.hasSecret ? { ...group, hasSecret, reference: source } : group);
  }
  return [...groups.values()].sort((a, b) => compareText(a.label, b.label));
}

/**
 * One failed list empties all groups, so a partial result isn't taken for the whole. `loaded` only
 * says that no list is pending: it is also true after a failure or with no companies.
 */
export function useServerGroups(companies: readonly { id: string }[]) {
  const lists = useQueries({
    queries: companies.map(({ id }) => queryOf('kaynak.liste', { companyId: id })),
  });
  const failure = lists.find(({ error }) => error)?.error;
  return {
    groups: failure ? [] : groupSources(lists.flatMap(({ data }) => data ?? [])),
    loaded: lists.every(({ isPending }) => !isPending),
    error: failure ? errorMessage(failure) : null,
  };
}
