/*
 * Connects the analysis and card contracts to the functions that answer them, around one queue
 * runner that is created here, shared by the handlers and returned to the caller. A start request
 * passes through a prepare step that finds the source, then through a handler that writes the
 * record. The runner hears of a start or a stop only after the commit, so it does not act on a
 * change that was rolled back.
 */
import {
  mevzuatAnalizBaslat,
  mevzuatAnalizDetay,
  mevzuatAnalizDurdur,
  mevzuatAnalizIlerleme,
  mevzuatAnalizListe,
  mevzuatAnalizSurdur,
  mevzuatBugun,
  mevzuatKartOncekiYenile,
} from '#shared/contracts/mevzuat/analiz.ts';
import { mevzuatKartAciklamaUret, mevzuatKartIncele } from '#shared/contracts/mevzuat/kart.ts';
import type { Db } from '../../db/connection.ts';
import {
  listAnalizIlerlemeleri,
  listMevzuatAnalizleri,
  mevzuatAnalizSayisi,
} from '../../db/stores/mevzuat/analyses.ts';
import { yeniKartSayilari } from '../../db/stores/mevzuat/cards.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { addBackgroundWork } from '../../runtime/background-work.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { analizDetayi, gununFihristi } from './detail.ts';
import { AnalizYurutucu } from './queue.ts';
import { oncekiHalleriHazirla, oncekiHalleriYaz, type YeniHal } from './refresh.ts';
import { registerAnalizReports } from './report.ts';
import { analiziAl, analizSurdur } from './resume.ts';
import { aciklamaIste, aciklamayiYaz, kartIncele } from './review.ts';
import { analizBaslat, type HazirKaynak, kaynagiHazirla } from './start.ts';
import { analizOzetiDto } from './views.ts';

export function registerAnalizHandlers(router: Router, runtime: MevzuatRuntime): AnalizYurutucu {
  const { database, app, onlyReads } = runtime.deps;
  const yurutucu = new AnalizYurutucu(runtime);
  // Both callbacks hold the same runner as the handlers, so background work of this database can
  // be closed and reopened without registering anything again.
  addBackgroundWork(database.db, { stop: () => yurutucu.kapat(), resume: () => yurutucu.yenidenAc() });

  router.handle(mevzuatAnalizListe, (_input, { db }) => ({ ...listAnalyses(db), agAcik: runtime.agAcik() }));
  router.handle(mevzuatAnalizIlerleme, (_input, { db }) => ({ acikAnalizler: listAnalizIlerlemeleri(db) }));
  router.handle(mevzuatAnalizDetay, (input, { db }) => analizDetayi(db, input, runtime));
  router.handle(mevzuatBugun, (input, ctx) => gununFihristi(ctx.db, input, todayOf(ctx), runtime));
  // The prepare step may wait for the file dialog; analizBaslat then runs synchronously on the
  // finished HazirKaynak.
  router.handle(
    mevzuatAnalizBaslat,
    (_input, ctx, source: HazirKaynak) =>
      analizBaslat(source, ctx, app.appVersion, (id) => yurutucu.kuyrugaAl(id)),
    { prepare: (input, { db }) => kaynagiHazirla(input, db, runtime) },
  );
  router.handle(mevzuatAnalizDurdur, ({ analizId }, ctx) => stop(analizId, ctx, yurutucu));
  router.handle(mevzuatAnalizSurdur, ({ analizId }, ctx) => analizSurdur(analizId, ctx, yurutucu));
  router.handle(
    mevzuatKartOncekiYenile,
    ({ analizId }, ctx, found: YeniHal[]) => oncekiHalleriYaz(found, analizId, ctx),
    { prepare: ({ analizId }, ctx) => oncekiHalleriHazirla(ctx, runtime, analizId) },
  );
  router.handle(mevzuatKartIncele, kartIncele);
  router.handle(mevzuatKartAciklamaUret, aciklamayiYaz, {
    prepare: (input, ctx) => aciklamaIste(input, ctx, runtime),
  });

  registerAnalizReports();
  // With onlyReads set, open analyses are not picked up here, yet the handlers above are
  // registered all the same.
  if (!onlyReads) yurutucu.devamEtAcikOlanlar();
  return yurutucu;
}

/**
 * Caps the rows of the list; `toplam` comes from its own count, not from the length of the list.
 */
const LISTED = 100;

function listAnalyses(db: Db) {
  const analyses = listMevzuatAnalizleri(db, LISTED);
  // One lookup serves all listed ids. An id that the result does not hold counts as 0 unseen
  // cards.
  const unseen = yeniKartSayilari(
    db,
    analyses.map(({ id }) => id),
  );
  return {
    analizler: analyses.map((analysis) => analizOzetiDto(analysis, unseen.get(analysis.id) ?? 0)),
    toplam: mevzuatAnalizSayisi(db),
  };
}

function stop(analizId: string, ctx: HandlerContext, yurutucu: AnalizYurutucu): { ileti: string } {
  analiziAl(ctx.db, analizId);
  if (!yurutucu.aktifMi(analizId)) return { ileti: 'Bu analiz çalışmıyor; durdurulacak bir şey yok.' };
  auditRecord(ctx, { table: 'mevzuat_analizleri', id: analizId, after: { durdur: true } });
  // An analysis that is not running has already returned above, without an audit record.
  ctx.afterCommit(() => yurutucu.durdur(analizId));
  return { ileti: 'Analiz durduruluyor. Yazılmış kartlar kalır; analizi sonra sürdürebilirsiniz.' };
}
