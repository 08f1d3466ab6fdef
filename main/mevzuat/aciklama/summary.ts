// Short generated summaries of a research and of a ruling.
import { z } from 'zod';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { mevzuatOzetUret } from '#shared/contracts/mevzuat/aciklama.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { type CiktiDenetimi, yzCiktisiniDogrula } from '#shared/mevzuat/aciklama/cikti.ts';
import type { AciklamaKaynagi, AciklamaUretici } from '#shared/mevzuat/aciklama/istek.ts';
import { YZ_KAPALI_ILETISI, YZ_TALIMATI } from '#shared/mevzuat/aciklama/katman.ts';
import { OZELGE_ARSIV } from '#shared/mevzuat/ozelge-arsivi.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatArastirmalari, mevzuatBelgeleri } from '../../db/schema/index.ts';
import { getMevzuatOzelgeMetinleri } from '../../db/stores/mevzuat/depo/rulings.ts';
import { yazMevzuatArastirmaOzeti } from '../../db/stores/mevzuat/research.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';

type OzetIstegi = InputOf<typeof mevzuatOzetUret>;

/** None while there is nobody to write the text, or nothing to write it from. */
export type HazirOzet = CiktiDenetimi | { ok: null; neden: string };

/**
 * Both kinds of request are brought to this one shape, so asking and checking need no branch of
 * their own.
 */
interface Konu {
  gorev: 'arastirma-ozeti' | 'ozelge-ozeti';
  soru: string;
  kaynaklar: AciklamaKaynagi[];
}

/**
 * A research with 15 sources is summarised from the first 12 in their stored order.
 */
const MOST_SOURCES = 12;

/** What a summary takes of the sources that a research keeps. */
const sourcesSchema = z.array(
  z.object({
    sira: z.number(),
    belgeAdi: z.string(),
    maddeNo: z.string(),
    alinti: z.array(z.object({ metin: z.string() })),
  }),
);

/**
 * Refuses a research that changed since the caller read it, before a text is asked for. The same
 * version is passed on again when the summary is stored, because the record may change while the
 * writer works.
 */
function arastirmaKonusu(db: Db, id: string, surum: number): Konu {
  const research = findById({ db }, mevzuatArastirmalari, id);
  if (!research) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Araştırma kaydı'));
  if (research.version !== surum)
    throw new ZvError('SURUM_CAKISMASI', 'Araştırma kaydı değişti. Sayfayı yenileyip yeniden deneyin.');
  // Sources that do not fit the schema count as none: a single entry without `maddeNo` empties the
  // whole list, and the caller gets a status with a reason, not an error.
  const stored = sourcesSchema.safeParse(parseJson(research.kaynaklarJson)).data ?? [];
  // A source keeps its own `sira` as its number, not its place in the array, so a citation [3]
  // means the source that the research itself numbers 3.
  return {
    gorev: 'arastirma-ozeti',
    soru: research.konu,
    kaynaklar: stored.slice(0, MOST_SOURCES).map(({ sira, belgeAdi, maddeNo, alinti }) => ({
      no: sira,
      atif: `${belgeAdi}, madde ${maddeNo}`,
      metin: alinti.map(({ metin }) => metin).join(''),
    })),
  };
}

/**
 * Measured after runs of white space are collapsed, and exclusive: 20 characters are dropped, 21
 * are kept.
 */
const SHORTEST_PARAGRAPH = 20;
const MOST_PARAGRAPHS = 6;

/**
 * Numbers are given after the filter and the cap, so 'paragraf 2' is the second paragraph kept,
 * which may stand further down in the ruling. Short lines do not use up any of the six places.
 * Each paragraph is cut to twice the archive's quotation length, and the writer and the check both
 * see the cut text.
 */
export const ozelgeParcalari = (text: string, ad: string): AciklamaKaynagi[] =>
  text
    .split(/[\r\n]+/)
    .map((paragraph) => paragraph.replace(/\s+/g, ' ').trim())
    .filter(({ length }) => length > SHORTEST_PARAGRAPH)
    .slice(0, MOST_PARAGRAPHS)
    .map((metin, index) => ({
      no: index + 1,
      atif: `${ad}, paragraf ${index + 1}`,
      metin: metin.slice(0, 2 * OZELGE_ARSIV.value.alintiUzunlugu),
    }));

function ozelgeKonusu(db: Db, belgeId: string): Konu {
  const ruling = findById({ db }, mevzuatBelgeleri, belgeId);
  // An unknown id leaves `ruling` without a `tur`, so it fails in the same way as a document of
  // another kind.
  if (ruling?.tur !== 'ozelge') throw new ZvError('BULUNAMADI', bulunamadiIletisi('Özelge'));
  const { ad, guncelSurumId } = ruling;
  // A ruling with no current version or no stored text gives no paragraphs, which ends as a status
  // and not as an error.
  const text = guncelSurumId ? getMevzuatOzelgeMetinleri(db, [guncelSurumId]).get(guncelSurumId) : null;
  return { gorev: 'ozelge-ozeti', soru: ad, kaynaklar: ozelgeParcalari(text ?? '', ad) };
}

export async function ozetHazirla(
  input: OzetIstegi,
  db: Db,
  uretici: AciklamaUretici | null,
): Promise<HazirOzet> {
  // The subject is read before the writer is looked at, so a missing or outdated record is an
  // error even while generation is off.
  const { gorev, soru, kaynaklar } =
    input.hedef === 'arastirma'
      ? arastirmaKonusu(db, input.arastirmaId, input.surum)
      : ozelgeKonusu(db, input.belgeId);
  if (!uretici) return { ok: null, neden: YZ_KAPALI_ILETISI };
  if (!kaynaklar.length)
    return { ok: null, neden: 'Özetlenecek kaynak parçası olmadığı için özet üretilmedi.' };
  const text = await uretici({ gorev, talimat: YZ_TALIMATI, soru, kaynaklar });
  return yzCiktisiniDogrula(text, kaynaklar, [soru, ...kaynaklar.map(({ metin }) => metin)]);
}

/** A ruling's summary is shown once; a research keeps its own. */
export function ozetiYaz(
  input: OzetIstegi,
  ctx: HandlerContext,
  hazir: HazirOzet,
): ResultOf<typeof mevzuatOzetUret> {
  // `ok` has three values: null means that no text was asked for, also when there was nothing to
  // summarise, and false that a text came but was refused. Both leave here, before anything is
  // stored or audited.
  if (!hazir.ok)
    return { durum: hazir.ok === null ? 'kapali' : 'reddedildi', ileti: hazir.neden, ozet: null };
  // The audit record says that a summary was made, without its text.
  const after = { ozet: true };
  if (input.hedef === 'arastirma') {
    const { arastirmaId: id, surum } = input;
    const ozet = { ozetDurumu: 'uretildi', ozetMetin: hazir.metin, ozetZamani: ctx.now } as const;
    yazMevzuatArastirmaOzeti(ctx.repo, id, surum, ozet, 'Kısa özet eklendi');
    auditRecord(ctx, { table: 'mevzuat_arastirmalari', id, after });
  } else {
    // Nothing is stored for a ruling, but the event is still audited.
    auditRecord(ctx, { table: 'mevzuat_belgeleri', id: input.belgeId, after });
  }
  return {
    durum: 'uretildi',
    ileti: 'Kısa özet sayı bekçisinden ve atıf kuralından geçti; yalnız kaynak parçalarına dayanır.',
    ozet: hazir.metin,
  };
}
