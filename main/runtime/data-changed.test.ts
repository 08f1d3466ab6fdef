import { expect, test } from 'vitest';
import { z } from 'zod';
import { defineProcedure } from '#shared/contracts/define.ts';
import { testCore } from '../testing/test-core.ts';
import { feedChangesTo, veriDegisti, veriSurumuOf } from './data-changed.ts';

const change = { companyId: 'A', periodId: null, turler: ['mizan'] } as const;

test('a change is noted with its data and told after the commit; without a commit nobody hears of it', async () => {
  const { router, database, events } = await testCore();
  const seen: unknown[] = [];
  feedChangesTo(database.db, {
    acik: true,
    olayKaydet: () => seen.push(['not', database.sqlite.isTransaction, veriSurumuOf(database.db)]),
    olayAl: () => seen.push(['iş', database.sqlite.isTransaction, veriSurumuOf(database.db), events.length]),
    ekle: async () => [],
    durdur: async () => {},
  });
  const load = defineProcedure({
    name: 'deneme.yukle',
    description: 'Veri yükler.',
    input: z.object({ hata: z.boolean() }),
    output: z.null(),
    permission: 'public',
  });
  router.handle(load, ({ hata }, ctx) => {
    veriDegisti(ctx, change);
    if (hata) throw new Error('geri al');
    return null;
  });
  await router.dispatch('deneme.yukle', { hata: false });
  // The version is still 0 at the note, as its raise waits for the commit; it was queued before
  // `olayAl`, which therefore sees 1 and the event already sent.
  expect(seen.splice(0)).toEqual([
    ['not', true, 0],
    ['iş', false, 1, 1],
  ]);
  expect(events).toEqual([{ event: 'veri.degisti', payload: change }]);

  // The router turns the throw into an error envelope, so this await doesn't reject.
  await router.dispatch('deneme.yukle', { hata: true });
  expect([seen.splice(0), events.length, veriSurumuOf(database.db)]).toEqual([[['not', true, 1]], 1, 1]);

  // Without a handle no commit is awaited: the version goes to 2 at once, nothing is noted, and
  // without `emit` the events stay at 1.
  veriDegisti({ db: database.db }, change);
  expect(seen).toEqual([['iş', false, 2, 1]]);
});
