import { z } from 'zod';
import { defineProcedure } from '#shared/contracts/define.ts';
import { genelbakisOzet } from '#shared/contracts/ozet/genelbakis.ts';
import type { Router } from '../../router/router.ts';
import { buildOzet, type RecordsOverview } from './build.ts';

/** What the home screen reads from the records; the window can't ask for it. */
export const overviewCards = defineProcedure({
  ...genelbakisOzet,
  name: 'genelbakis.kayitlar',
  output: z.custom<RecordsOverview>(),
});

/** For the thread that reads all companies of a large office. */
export function registerOverviewCards(router: Router): void {
  router.handle(overviewCards, (input, ctx) => buildOzet(ctx, input));
}
