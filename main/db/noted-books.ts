import { AsyncLocalStorage } from 'node:async_hooks';

const noted = new AsyncLocalStorage<Set<string>>();

/**
 * Says that what is being built for its reader now tells of these analyses or ledgers: a saved report says when they
 * were read anew. The stores say so themselves of an analysis whose ratios, scores or statements they give.
 */
export function noteBooks(...ids: readonly string[]): void {
  const books = noted.getStore();
  if (books) for (const id of ids) books.add(id);
}

/** Does the work and gives what was noted meanwhile. */
export async function withNotedBooks<Result>(
  work: () => Promise<Result>,
): Promise<{ result: Result; books: string[] }> {
  const books = new Set<string>();
  const result = await noted.run(books, work);
  return { result, books: [...books].sort() };
}
