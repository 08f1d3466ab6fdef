import { mevzuatAnalizListe } from '#shared/contracts/mevzuat/analiz.ts';
import type { Db } from '../../db/connection.ts';
import { listMevzuatAnalizleri, mevzuatAnalizSayisi } from '../../db/stores/mevzuat/analyses.ts';
import { yeniKartSayilari } from '../../db/stores/mevzuat/cards.ts';
import type { Router } from '../../router/router.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { analizOzetiDto } from './views.ts';

export function registerAnalizHandlers(router: Router, runtime: MevzuatRuntime): void {
  router.handle(mevzuatAnalizListe, (_input, { db }) => ({
    ...listAnalyses(db),
    agAcik: runtime.agAcik(),
  }));
}

const LISTED = 100;

function listAnalyses(db: Db) {
  const analyses = listMevzuatAnalizleri(db, LISTED);
  const unseen = yeniKartSayilari(
    db,
    analyses.map(({ id }) => id),
  );
  return {
    analizler: analyses.map((analysis) => analizOzetiDto(analysis, unseen.get(analysis.id) ?? 0)),
    toplam: mevzuatAnalizSayisi(db),
  };
}
