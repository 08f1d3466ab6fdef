/*
 * Gathers the figures of the whole legislation store in one object, each from its own query that
 * runs anew on every call. The newest access and the newest gazette date are null as long as no
 * row has one.
 */
import type { Db } from '../../../connection.ts';
import {
  mevzuatArama,
  mevzuatBelgeleri,
  mevzuatGazeteSayilari,
  mevzuatMaddeleri,
  mevzuatSurumleri,
} from '../../../schema/index.ts';
import { countRows } from '../../totals.ts';
import { countMevzuatTurleri, sonMevzuatErisimi } from './documents.ts';
import { enYeniGazeteTarihi } from './gazette-issues.ts';

export const mevzuatDepoOzeti = (db: Db) => ({
  belgeSayisi: countRows(db, mevzuatBelgeleri, undefined),
  surumSayisi: countRows(db, mevzuatSurumleri, undefined),
  maddeSayisi: countRows(db, mevzuatMaddeleri, undefined),
  gazeteSayisi: countRows(db, mevzuatGazeteSayilari, undefined),
  aramaSatiri: countRows(db, mevzuatArama, undefined),
  turBazinda: countMevzuatTurleri(db),
  sonErisim: sonMevzuatErisimi(db),
  enYeniGazeteTarihi: enYeniGazeteTarihi(db),
});
