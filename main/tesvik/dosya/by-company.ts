import type { Steps } from '#shared/data/steps.ts';

/** So many are judged within a frame or two. */
const FILES_AT_ONCE = 25;

/** The files' states in their order, with pauses, for an office has many. A company's files are judged together. */
export function* byCompany<File extends { id: string; companyId: string }, State>(
  files: readonly File[],
  statesOf: (some: readonly File[]) => readonly State[],
): Steps<State[]> {
  const states = new Map<string, State>();
  function judge(some: readonly File[]) {
    for (const [index, state] of statesOf(some).entries()) {
      const file = some[index];
      if (file) states.set(file.id, state);
    }
  }
  let some: File[] = [];
  for (const own of Map.groupBy(files, ({ companyId }) => companyId).values()) {
    some.push(...own);
    if (some.length < FILES_AT_ONCE) continue;
    judge(some);
    some = [];
    yield;
  }
  judge(some);
  return files.flatMap(({ id }) => states.get(id) ?? []);
}
