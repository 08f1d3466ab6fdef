/*
 * Binds the mapping, impact and watch list calls to the router and puts the impact scan on the
 * scheduler. Registration first hands over the seed loader and the two parameter functions, then
 * connects the handlers. The scan is reached in two ways, by a user's request and by the timed
 * job; both turn the number of new impacts into a message. The combined view reads mappings,
 * impacts and counts through one db handle and shapes the rows with the DTO functions.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  mevzuatEslemeEkle,
  mevzuatEslemeEtki,
  mevzuatEslemeKarar,
  mevzuatEslemeOneriUret,
  mevzuatEtkiGuncelle,
  mevzuatEtkiTakvimeEkle,
  mevzuatEtkiTara,
  mevzuatParametreIsaretleri,
} from '#shared/contracts/mevzuat/esleme.ts';
import { mevzuatIzleme, mevzuatIzlemeDurum, mevzuatIzlemeEkle } from '#shared/contracts/mevzuat/izleme.ts';
import {
  DEGER_NOTU,
  ESLEME_SINIRLARI,
  type EslemeDurumu,
  ETKI_ACIK_DURUMLAR,
} from '#shared/mevzuat/esleme/adlar.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { withTransaction } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import { listMevzuatEtkileri, mevzuatEtkiSayilari } from '../../db/stores/mevzuat/impacts.ts';
import { listMevzuatEslemeleri } from '../../db/stores/mevzuat/mappings.ts';
import { type JobOutcome, jobSkipped } from '../../jobs/job.ts';
import { lawChanges } from '../../parametre/law-changes.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { fillReferenceData } from '../../runtime/reference-data.ts';
import { izlemeDurumu, izlemeyeEkle } from '../izleme/choices.ts';
import { izlemeListesiKur } from '../izleme/watch-list.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { etkiTara } from './impacts.ts';
import { parametreDefteriOku } from './index-of-mappings.ts';
import { eslemeEkle, eslemeKarari, onerileriYaz, yazilmamisOneriler } from './mappings.ts';
import { parametreGerekcesi, parametreGuncellendiIsaretle, parametreIsaretleri } from './parameter-marks.ts';
import { etkileriGuncelle, etkiyiTakvimeEkle } from './reviews.ts';
import { tohumuYukle } from './seed.ts';
import { eslemeDto, etkiDto } from './views.ts';

/**
 * 6 * 60 makes 360 minutes, a six-hour interval. The object is spread into the scheduler
 * registration, which adds run.
 */
const ETKI_TARAMA_ISI = {
  id: 'mevzuat.etki-tarama',
  title: 'Mevzuat etkisi taraması',
  intervalMinutes: 6 * 60,
  runAtStartup: true,
} as const;

export function registerEslemeHandlers(router: Router, { deps }: MevzuatRuntime): void {
  const { database, yonetim } = deps;
  // The seed is handed over as a callback that gets its time from the caller, so this line itself
  // passes no timestamp.
  fillReferenceData(deps, (now) => tohumuYukle(database, now));
  lawChanges.provide({ settle: parametreGuncellendiIsaretle, reasons: parametreGerekcesi });

  router.handle(mevzuatEslemeEtki, eslemeVeEtkiler);
  router.handle(mevzuatEslemeOneriUret, (_input, ctx) => onerileriYaz(ctx));
  router.handle(mevzuatEslemeKarar, eslemeKarari);
  router.handle(mevzuatEslemeEkle, eslemeEkle);
  router.handle(mevzuatEtkiTara, (_input, ctx) => etkiTaramasi(ctx));
  router.handle(mevzuatEtkiGuncelle, etkileriGuncelle);
  router.handle(mevzuatEtkiTakvimeEkle, etkiyiTakvimeEkle);
  router.handle(mevzuatParametreIsaretleri, (_input, { db }) => parametreIsaretleri(db));
  router.handle(mevzuatIzleme, ({ pasifleriGoster }, { db }) => ({
    ...izlemeListesiKur(db, pasifleriGoster),
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  }));
  router.handle(mevzuatIzlemeEkle, izlemeyeEkle);
  router.handle(mevzuatIzlemeDurum, izlemeDurumu);

  yonetim.scheduler.register({
    ...ETKI_TARAMA_ISI,
    run(): JobOutcome {
      // The job has no request and so no HandlerContext; it builds its own repo context. The clock
      // is read inside run, so that each run carries its own time and not that of the
      // registration.
      const repo = systemContext(database.db, yonetim.clock().toISOString());
      const { yeniEtki } = withTransaction(database, () => etkiTara(repo));
      // Zero is falsy, so a scan without new impacts is reported as skipped, while 3 new ones give
      // a message that starts with "3".
      return yeniEtki
        ? `${yeniEtki} yeni mevzuat etkisi bulundu; Mevzuat > Eşleme ve Etki ekranında doğrulayın.`
        : jobSkipped('Eşlenmiş maddeye denk gelen yeni değişiklik yok.');
    },
  });
}

function eslemeVeEtkiler({ etkiDurumu }: InputOf<typeof mevzuatEslemeEtki>, { db }: HandlerContext) {
  // Read once here and passed to each eslemeDto call, which expands parameter codes against it.
  const defter = parametreDefteriOku(db);
  // Only 'bekleyen' narrows the list to the open states; other values pass undefined as the
  // filter. The counts below don't follow this choice, and the list has an upper limit, so
  // etkiToplam can be larger than the number of impacts returned.
  const states = etkiDurumu === 'bekleyen' ? ETKI_ACIK_DURUMLAR : undefined;
  const mappings = listMevzuatEslemeleri(db);
  const impacts = mevzuatEtkiSayilari(db);
  // Counts within the mappings already loaded, so these numbers agree with the eslemeler list of
  // the same answer.
  const inState = (state: EslemeDurumu) => mappings.filter(({ durum }) => durum === state).length;
  return {
    etkiler: listMevzuatEtkileri(db, states, ESLEME_SINIRLARI.etkiListeSiniri).map(etkiDto),
    eslemeler: mappings.map((mapping) => eslemeDto(mapping, defter)),
    sayilar: {
      etkiToplam: impacts.toplam,
      etkiYeni: impacts.yeni,
      etkiIncelendi: impacts.incelendi,
      etkiIlgisiz: impacts.ilgisiz,
      etkiParametreGuncellendi: impacts.parametreGuncellendi,
      eslemeGecerli: inState('gecerli'),
      eslemeOneri: inState('oneri'),
      eslemeReddedilen: inState('reddedildi'),
      eslemePasif: inState('pasif'),
      isaretliParametre: parametreIsaretleri(db).isaretler.length,
    },
    yazilmamisOneriSayisi: yazilmamisOneriler(db).length,
    hukukiNot: MEVZUAT_HUKUKI_NOT,
    degerNotu: DEGER_NOTU,
  };
}

function etkiTaramasi(ctx: HandlerContext) {
  ctx.requireUser();
  // Splits the new impacts from the remaining counts, which describe what was scanned. With
  // yeniEtki 0, kart 12 and belge 3 the message names 12 cards and 3 documents.
  const { yeniEtki, ...taranan } = etkiTara(ctx.repo);
  // Recorded even when nothing new was found. The id is a fixed label for the scan, since the
  // entry isn't about a single impact row.
  auditRecord(ctx, { table: 'mevzuat_etkileri', id: 'etki-tara', after: { yeniEtki, ...taranan } });
  return {
    yeniEtki,
    taranan,
    ileti: yeniEtki
      ? `${yeniEtki} yeni etki kaydı açıldı. Hiçbir parametre değeri değişmedi; etkileri sırayla doğrulayın.`
      : `${taranan.kart} değişiklik kartı ve ${taranan.belge} değişen belge tarandı; eşlenmiş maddeye denk gelen yeni bir değişiklik yok.`,
  };
}
