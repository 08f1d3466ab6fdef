/*
 * Connects the read contracts of the legislation store to the functions that answer them, passing
 * each the database from the request context. Search input first goes through aramaGirdisiOf, as
 * the report's parameters do, so both reach aramaYap in the same form. The call that sets up the
 * handlers also registers the search reports.
 */
import {
  mevzuatAra,
  mevzuatAramaSecenekleri,
  mevzuatBelgeler,
  mevzuatKarsilastir,
  mevzuatMadde,
  mevzuatSurumler,
} from '#shared/contracts/mevzuat/metin.ts';
import { aramaGirdisiOf } from '#shared/mevzuat/metin/search-input.ts';
import type { Router } from '../../router/router.ts';
import { maddeyiOku } from './article.ts';
import { karsilastir } from './compare.ts';
import { belgeListesi, surumGecmisi } from './history.ts';
import { registerMevzuatAramaReports } from './reports.ts';
import { aramaSecenekleri, aramaYap } from './search.ts';

/** Reads of the legislation store. */
export function registerDepoHandlers(router: Router): void {
  router.handle(mevzuatAra, (input, { db }) => aramaYap(db, aramaGirdisiOf(input)));
  router.handle(mevzuatAramaSecenekleri, (_input, { db }) => aramaSecenekleri(db));
  router.handle(mevzuatBelgeler, (input, { db }) => belgeListesi(db, input));
  router.handle(mevzuatSurumler, ({ belgeId }, { db }) => surumGecmisi(db, belgeId));
  router.handle(mevzuatKarsilastir, (input, { db }) => karsilastir(db, input));
  router.handle(mevzuatMadde, (input, { db }) => maddeyiOku(db, input));
  registerMevzuatAramaReports();
}
