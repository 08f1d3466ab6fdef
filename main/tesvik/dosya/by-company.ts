import type { Steps } from '#shared/data/steps.ts';

/** The files' states in their order, with a pause after each company, for an office has many. */
export function* byCompany<File extends { id: string; companyId: string }, State>(
  files: readonly File[],
  statesOf: (own: readonly File[]) => readonly State[],
): Steps<State[]> {
  const states = new Map<string, State>();
  for (const own of Map.groupBy(files, ({ companyId }) => companyId).values()) {
    for (const [index, state] of statesOf(own).entries()) {
      const file = own[index];
      if (file) states.set(file.id, state);
    }
    yield;
  }
  return files.flatMap(({ id }) => states.get(id) ?? []);
}
