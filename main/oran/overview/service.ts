import { genelbakisAra, type RecordResult } from '#shared/contracts/oran/genelbakis.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { searchHelp } from './help-search.ts';

/** Finds the records of one kind among the companies that the caller may see. */
export type RecordFinder = (ctx: HandlerContext, query: string) => RecordResult[];

/** What the search finds beside the booklet, in the order in which it is shown: one line for each kind of record. */
const RECORD_FINDERS: readonly RecordFinder[] = [];

export function registerGenelBakisService(router: Router): void {
  router.handle(genelbakisAra, ({ q }, ctx) => ({
    records: q.trim() ? RECORD_FINDERS.flatMap((find) => find(ctx, q)) : [],
    help: searchHelp(q),
  }));
}
