/*
 * Registers the calls for fetching tax plates in a browsing window, reading one from a file and
 * writing chosen ones onto company cards. A download goes from the window to its user's handler,
 * which fills that user's table or his list of refusals; the status call sums up both. The window
 * record and the tables hang on the router, so the handlers here and durumOlustur see the same
 * state. One window is open at a time for the whole program, and it is tied to the session that
 * opened it.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import {
  LEVHA_OTURUM_GUVENCE,
  LEVHA_OTURUM_SINAMA_NOTU,
  type LevhaOturumYargisi,
  levhaOturumDegerlendirmesi,
} from '#shared/belge/levha/oturum.ts';
import type { LevhaTablosu } from '#shared/belge/levha/tablo.ts';
import {
  type LEVHA_PORTALLARI,
  type LevhaOturumDurumu,
  levhaOturumAc,
  levhaOturumDurum,
  levhaOturumKapat,
  levhaOturumRedleriTemizle,
  levhaOturumTablo,
  levhaOturumTabloyuTemizle,
  sektorLevhaOku,
  zirveKlsLevhaOnayla,
} from '#shared/contracts/belge/levha-oturum.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { levhaOkuHandler, prepareLevha } from './company-plate.ts';
import { confirmPlates } from './confirm-plates.ts';
import { LevhaIndirmeIsleyici } from './download-handler.ts';
import { LEVHA_OTURUM_ALANLARI } from './download-rules.ts';
import { levhaOturumAnahtari, levhaOturumlari, levhaOturumuSonucu } from './plate-tables.ts';
import type { HazirLevha } from './read-plate.ts';
import { levhaOturumKaydi } from './window-record.ts';

/**
 * Keyed by the contract's list of portals, so a portal added there without an address here fails
 * the type check.
 */
const PORTAL_ADDRESSES: Readonly<Record<(typeof LEVHA_PORTALLARI)[number], string>> = {
  dijital: 'https://dijital.gib.gov.tr/',
  interaktif: 'https://ivd.gib.gov.tr/',
  edevlet: 'https://www.turkiye.gov.tr/',
};
const WINDOW_SIZE = { width: 1200, height: 850 };

export function registerLevhaOturumService(router: Router, deps: ServiceDeps): void {
  const { platform, clock } = deps.yonetim;
  const kayit = levhaOturumKaydi(router);
  const klasor = join(deps.app.windowDir, 'levha');
  // A program that was killed may have left downloads behind. One that is held now goes at the next start.
  try {
    // With force, a folder that doesn't exist yet is no error and causes no warning.
    rmSync(klasor, { recursive: true, force: true });
  } catch (error) {
    deps.logger.warn('Eski levha indirmeleri silinemedi.', error);
  }
  const okuyucu = { worker: new ParseWorkerClient(deps.logger) };

  const status = (_input: unknown, ctx: HandlerContext) => durumOlustur(router, ctx, platform);
  router.handle(levhaOturumDurum, status);
  router.handle(levhaOturumTablo, (_input, ctx) => {
    const oturum = levhaOturumAnahtari(ctx.requireUser().id);
    return { oturum, ...levhaOturumuSonucu(router, ctx, oturum) };
  });
  // Opening waits for the platform, so it happens in prepare. The status is built afterwards and
  // already shows the new window.
  router.handle(levhaOturumAc, status, { prepare: openWindow });
  router.handle(levhaOturumKapat, status, {
    async prepare(_input, ctx) {
      // kapat closes whatever window is open, whoever opened it, so the owner is checked first.
      if (kayit.acikSayfa(ctx.requireUser().id)) await kayit.kapat();
    },
  });
  router.handle(levhaOturumRedleriTemizle, (input, ctx) => {
    kayit.redleriTemizle(ctx.requireUser().id);
    return status(input, ctx);
  });
  router.handle(levhaOturumTabloyuTemizle, (input, ctx) => {
    // Only the table goes. The refusals, the window and the download handler stay.
    levhaOturumlari(router).delete(levhaOturumAnahtari(ctx.requireUser().id));
    return status(input, ctx);
  });
  router.handle(
    sektorLevhaOku,
    ({ companyId }, ctx, plate: HazirLevha | null) => levhaOkuHandler(ctx, deps.files, companyId, plate),
    { prepare: () => prepareLevha(deps, okuyucu) },
  );
  router.handle(zirveKlsLevhaOnayla, (input, ctx) => confirmPlates(router, deps.files, input, ctx));

  function handlerOf(userId: string): LevhaIndirmeIsleyici {
    const anahtar = levhaOturumAnahtari(userId);
    const options = { router, userId, anahtar, kayit, klasor, okuyucu, logger: deps.logger, clock };
    // The options count only for a user's first handler. Later windows get the same one back,
    // along with its queue.
    const handler = kayit.isleyiciler.get(userId) ?? new LevhaIndirmeIsleyici(options);
    kayit.isleyiciler.set(userId, handler);
    return handler;
  }

  async function openWindow({ portal }: InputOf<typeof levhaOturumAc>, ctx: HandlerContext): Promise<void> {
    const { id: kullaniciId } = ctx.requireUser();
    const open = kayit.acikSayfa(kullaniciId);
    // An open window is brought to the front as it is; the portal asked for plays no part then.
    if (open) return open.focus();
    if (!platform.openBrowsingWindow)
      throw new ZvError('DOGRULAMA', 'Bu bilgisayarda levha penceresi açılamıyor.');
    if (!platform.networkEnabled)
      throw new ZvError('DOGRULAMA', 'Dış bağlantı bu oturumda kapalı olduğu için levha penceresi açılamaz.');
    // Any window still recorded here is another user's. It must be closed before kayit.pencere is
    // overwritten, or nothing could close it later.
    await kayit.kapat();
    const handler = handlerOf(kullaniciId);
    // Kept from before the wait, to notice a sign-out or a change of user while the window was
    // opening.
    const session = ctx.sessions.identity();
    const sayfa = await platform.openBrowsingWindow({
      url: PORTAL_ADDRESSES[portal],
      title: 'Vergi levhası indirme',
      size: WINDOW_SIZE,
      // The window doesn't wait for the download to be handled. The hooks are spread last, so in a
      // self-check their url replaces the portal's.
      onDownload: (download) => void handler.indirmeyiKarsila(download),
      ...kayit.kancalar.pencere,
    });
    // The user is signed in to the portal there: the next one at this computer must not find it open.
    if (ctx.sessions.identity() !== session) return sayfa.close();
    // Looked up a second time because kayit.pencere is set only after the wait: two calls can both
    // pass the first check and both open a window.
    const opened = kayit.acikSayfa(kullaniciId);
    if (opened) {
      // Two calls at once: one window is enough.
      await sayfa.close();
      return opened.focus();
    }
    kayit.pencere = { sayfa, kullaniciId };
    // Nobody awaits this closing, so a failure is caught and logged here; otherwise it would be an
    // unhandled rejection.
    ctx.sessions.afterSession(() => {
      kayit.kapat().catch((error) => deps.logger.warn('Levha penceresi kapatılamadı.', error));
    });
  }
}

type WindowSupport = Pick<ServiceDeps['yonetim']['platform'], 'networkEnabled' | 'openBrowsingWindow'>;

/**
 * Builds the status afresh from the record and the table on each call and changes neither. The
 * opening, closing and clearing calls answer with it too, so the caller gets the state after the
 * change.
 */
export function durumOlustur(
  router: Router,
  ctx: HandlerContext,
  { networkEnabled: etkin, openBrowsingWindow }: WindowSupport,
): LevhaOturumDurumu {
  const { id } = ctx.requireUser();
  const kayit = levhaOturumKaydi(router);
  const tablo = levhaOturumuSonucu(router, ctx, levhaOturumAnahtari(id));
  // Copies, so that whoever gets the status can't change the entries in the record.
  const reddedilen = kayit.reddedilen(id).map((refusal) => ({ ...refusal }));
  // Used twice, in the answer and for the verdict, so both rest on the same reading of the window.
  const pencere = {
    etkin,
    pencereAcik: kayit.acikSayfa(id) !== null,
    pencereDestegi: openBrowsingWindow !== undefined,
  };
  return {
    ...pencere,
    izinliAlanlar: LEVHA_OTURUM_ALANLARI,
    yakalanan: tablo.sayilar.toplam,
    reddedilen,
    guvence: LEVHA_OTURUM_GUVENCE,
    gercekPortalSinandi: false,
    sinamaNotu: LEVHA_OTURUM_SINAMA_NOTU,
    degerlendirme: degerlendirmeOlustur(pencere, tablo, reddedilen.length),
  };
}

/**
 * Reduces the rows to the counts the verdict needs. One row that can be confirmed, an empty
 * eksikLevhali and four refusals, for example, give the level dikkat.
 */
const degerlendirmeOlustur = (
  pencere: Pick<LevhaOturumDurumu, 'etkin' | 'pencereAcik' | 'pencereDestegi'>,
  { kalemler, sayilar, eksikLevhali }: LevhaTablosu,
  reddedilen: number,
): LevhaOturumYargisi =>
  levhaOturumDegerlendirmesi({
    ...pencere,
    sayilar,
    onaylanabilir: kalemler.filter((row) => row.onaylanabilir).length,
    celisen: kalemler.filter((row) => row.oncelikCelismesi).length,
    eksikLevhali: eksikLevhali.length,
    reddedilen,
  });
