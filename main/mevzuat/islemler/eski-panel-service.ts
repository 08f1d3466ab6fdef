/*
 * Imports the folder of an older panel in two calls: a preview that stores nothing, then an import
 * that stores the files found ready. They share a map in memory from preview id to folder and
 * time, so the import needs the id of an earlier preview that is neither expired nor used up. In
 * both calls the slow reading is done in the asynchronous prepare, and its result is passed on to
 * a synchronous handler.
 */
import type { ResultOf } from '#shared/contracts/define.ts';
import { mevzuatEskiPanelOnizle, mevzuatEskiPanelUygula } from '#shared/contracts/mevzuat/eski-panel.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { ICE_AKTARMA_SINIRLARI } from '#shared/mevzuat/eski-panel/siniflama.ts';
import { formatInteger } from '#shared/text/display.ts';
import { newId } from '../../db/ids.ts';
import { kaydetMevzuatSurumu } from '../../db/stores/mevzuat/depo/write-text.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import {
  type IncelenenDosya,
  type KlasorIncelemesi,
  klasoruIncele,
  ozetle,
  satirDto,
  yazimSirasi,
} from './eski-panel.ts';

const PICK_TITLE = 'Eski panelin klasörünü seçin (cache ve raporlar klasörleri okunur)';

/**
 * The result of the examination with the id under which the import finds the folder again.
 */
interface Onizleme extends KlasorIncelemesi {
  id: string;
  folder: string;
}

export function registerEskiPanelHandlers(router: Router, runtime: MevzuatRuntime): void {
  const { worker, deps } = runtime;
  const clock = () => deps.yonetim.clock().getTime();
  /** The folders that were looked at; what is in them is read again for the import. */
  const onizlemeler = new Map<string, { folder: string; at: number }>();
  // The comparison is strict: a preview whose age equals the limit exactly can still be used.
  const expired = ({ at }: { at: number }) => clock() - at > ICE_AKTARMA_SINIRLARI.value.onizlemeOmruMs;

  router.handle(mevzuatEskiPanelOnizle, (_input, _ctx, preview: Onizleme | null) => onizlemeDto(preview), {
    async prepare(_input, { db, now }) {
      const folder = await runtime.pickFolder(PICK_TITLE);
      // A cancelled choice travels on as null; onizlemeDto turns it into the 'vazgecildi' answer,
      // and no id is created.
      if (!folder) return null;
      const found = await klasoruIncele(db, folder, now, worker);
      // Old entries are cleared when a new preview is made, not by a timer. Deleting from a Map
      // while iterating over it is allowed.
      for (const [id, preview] of onizlemeler) if (expired(preview)) onizlemeler.delete(id);
      const id = newId();
      // The time is taken after the folder was examined, so a long reading doesn't shorten the
      // life of the preview.
      onizlemeler.set(id, { folder, at: clock() });
      return { ...found, id, folder };
    },
  });

  router.handle(
    mevzuatEskiPanelUygula,
    ({ onizlemeKimligi }, ctx, rows: readonly IncelenenDosya[]) => {
      const result = aktar(rows, onizlemeKimligi, ctx);
      // Removed only once aktar has returned. If it throws, the id stays usable for another
      // attempt; after a success, a second import with the same id fails in prepare.
      onizlemeler.delete(onizlemeKimligi);
      return result;
    },
    {
      async prepare({ onizlemeKimligi }, ctx) {
        // Asked before the folder is read, so that a call without a user causes no file work.
        // aktar asks again before it writes.
        ctx.requireUser();
        const preview = onizlemeler.get(onizlemeKimligi);
        if (!preview || expired(preview))
          throw new ZvError(
            'DOGRULAMA',
            'Önizleme süresi doldu ya da bulunamadı. “Eski panelden içe aktar” ile klasörü yeniden seçin.',
          );
        // The files are judged against the store as it is now: a text that was stored since the
        // preview comes back as 'mukerrer' and isn't written.
        return (await klasoruIncele(ctx.db, preview.folder, ctx.now, worker)).satirlar;
      },
    },
  );
}

/**
 * Without a preview the answer has the same shape with empty lists, and ozetle([]) supplies a
 * summary of zeros.
 */
function onizlemeDto(preview: Onizleme | null): ResultOf<typeof mevzuatEskiPanelOnizle> {
  if (!preview)
    return {
      durum: 'vazgecildi',
      onizlemeKimligi: null,
      klasor: null,
      okunanKlasorler: [],
      dosyalar: [],
      ozet: ozetle([]),
      ileti: 'Klasör seçilmedi; hiçbir kayıt yazılmadı.',
    };
  const ozet = ozetle(preview.satirlar);
  // Names and values are matched by position, so a count that is added or moved must change in
  // both lists.
  const [total, ready, articles, known, failed, skipped] = [
    ozet.toplamDosya,
    ozet.hazir,
    ozet.toplamMadde,
    ozet.mukerrer,
    ozet.hatali,
    ozet.atlanan,
  ].map(formatInteger);
  return {
    durum: 'hazir',
    onizlemeKimligi: preview.id,
    klasor: preview.folder,
    okunanKlasorler: preview.klasorler,
    dosyalar: preview.satirlar.map(satirDto),
    ozet,
    ileti: ozet.toplamDosya
      ? `${total} dosya incelendi: ${ready} aktarılacak (${articles} madde), ${known} zaten kayıtlı, ${failed} hatalı, ${skipped} atlandı. Kimlik, yapılandırma ve parola dosyaları okunmaz. Henüz hiçbir kayıt yazılmadı.`
      : 'Seçilen klasörde “cache” ya da “raporlar” klasörü ya da okunacak dosya bulunamadı. Eski panelin ana klasörünü ya da doğrudan “cache” klasörünü seçin.',
  };
}

function aktar(
  rows: readonly IncelenenDosya[],
  onizlemeKimligi: string,
  ctx: HandlerContext,
): ResultOf<typeof mevzuatEskiPanelUygula> {
  ctx.requireUser();
  // The order of writing decides the order of versions: yazimSirasi puts a document's texts in
  // reading order and drops rows that aren't ready. Each write reports what it did, and the counts
  // below are made from these results.
  const written = yazimSirasi(rows).map(
    ({ dosya, kayit }) =>
      kaydetMevzuatSurumu(ctx.repo, kayit, `Eski panelden içe aktarıldı (${dosya.yol})`).sonuc,
  );
  const countOf = (wanted: string) => written.filter((sonuc) => sonuc === wanted).length;
  const [yeniBelge, yeniSurum, degismeyen] = [
    countOf('yeni_belge'),
    countOf('yeni_surum'),
    countOf('degismedi'),
  ];
  // These counts cover all examined rows, including those that yazimSirasi left out.
  const { hatali, atlanan, mukerrer, toplamMadde } = ozetle(rows);
  const aktarilan = yeniBelge + yeniSurum;
  // Here degismeyen counts only texts that were sent to the store and reported as unchanged there.
  // The audit entry keeps this number.
  const counts = { aktarilan, yeniBelge, yeniSurum, degismeyen, hatali, atlanan };
  auditRecord(ctx, {
    table: 'mevzuat_belgeleri',
    id: onizlemeKimligi,
    after: counts,
    reason: 'Eski panel klasöründen salt okuma içe aktarma',
  });
  const n = formatInteger;
  // degismeyen must stand after the spread to replace the narrower count. With 3 files recognised
  // as duplicates beforehand and 1 reported unchanged by the store, the audit entry says 1 and the
  // answer says 4.
  return {
    ...counts,
    degismeyen: mukerrer + degismeyen,
    toplamMadde,
    ileti: aktarilan
      ? `${n(aktarilan)} belge aktarıldı (${n(yeniBelge)} yeni belge, ${n(yeniSurum)} yeni sürüm, ${n(toplamMadde)} madde). ${n(mukerrer)} dosya zaten kayıtlıydı, ${n(hatali)} dosya hatalı olduğu için alınmadı, ${n(atlanan)} dosya atlandı. Eski klasördeki dosyalara dokunulmadı.`
      : 'Yeni aktarılacak belge yoktu; depodaki kayıtlar değişmedi.',
  };
}
