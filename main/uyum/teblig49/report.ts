/*
 * Builds the report document of a certification check, either from a saved record or from input
 * that is evaluated on the spot. Both ways meet in `teblig49Belgesi`, which needs only a result
 * and some facts about the taxpayer and does no judging of its own. `TEBLIG49_REPORT` offers the
 * saved kind to the report registry and adds an annex with the scope of the tax. The result is
 * returned beside the document because the annex depends on its tax.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { teblig49Rapor } from '#shared/contracts/uyum/teblig49.ts';
import type { Teblig49Sonuc } from '#shared/contracts/uyum/teblig49-records.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { TEBLIG49_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { textParam } from '#shared/rapor/params.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR, formatMoneyMinor, formatTRY } from '#shared/text/display.ts';
import { sonGunMetni } from '#shared/uyum/teblig49/deadlines.ts';
import { REHBER_GV_KAPSAM, REHBER_KV_KAPSAM } from '#shared/uyum/teblig49/guide.ts';
import { TEBLIG49_KAYNAK_ADLARI } from '#shared/uyum/teblig49/items.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import type { Access } from '../../analiz/context/records.ts';
import { noteBooks } from '../../db/noted-books.ts';
import { tasdikEvaluations } from '../../db/schema/index.ts';
import { choicesOf } from '../../rapor/definitions/record-choices.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { settledBook } from '../../rapor/definitions/settled-records.ts';
import { evaluateCheck } from './evaluate.ts';
import { requireEvaluation, toKayit } from './records.ts';

/**
 * Appears as the status of each row that needs certification. Code that looks for such rows should
 * compare with this constant and not with a copy of the text.
 */
export const CERTIFICATION_DUE = 'TASDİK ZORUNLU';
const TITLE = "49 No'lu Tebliğ tasdik kontrolü";

type Facts = Readonly<Record<string, string | null | undefined>>;

/**
 * Facts that are null, undefined or empty are left out, so callers can pass optional values
 * without testing them. The labels are object keys: of two entries with the same label only the
 * later value survives.
 */
const itemsOf = (facts: Facts) =>
  Object.entries(facts).flatMap(([label, value]) => (value ? { label, value } : []));
const listed = (heading: string, facts: Facts): ReportSection => ({
  type: 'keyValue',
  heading,
  items: itemsOf(facts),
});
/**
 * Null stands for a value that isn't known yet and gets a text of its own; zero is a real amount
 * and is formatted as money.
 */
const lira = ({ value }: FigureDto) => (value === null ? BILGI_BEKLENIYOR : formatTRY(value));

/**
 * Without a judgement the table has no rows. Items outside the scope are not among the three
 * groups, since they get their own section. The amount stays a number in minor units for the
 * `para` column.
 */
const kalemSatirlari = ({ sonuc }: Teblig49Sonuc) =>
  (sonuc ? [...sonuc.mustakil, ...sonuc.diger, ...sonuc.uygulamalar] : []).map(
    ({ kod, ad, mevzuat, tutarMinor, zorunlu, gerekce }) => ({
      kod,
      gerekce,
      kalem: `${ad} (${mevzuat})`,
      tutar: tutarMinor,
      durum: zorunlu ? CERTIFICATION_DUE : 'Zorunlu değil',
    }),
  );

function teblig49Belgesi(result: Teblig49Sonuc, identity: Facts): ReportDocument {
  const { baglam, turAd, yil, sureler, ceza, esikler, uyarilar, kontroller, bentler, sonuc } = result;
  const outside = sonuc?.kapsamDisi ?? [];
  // The year stands in for a missing period label. The sections for warnings and for items outside
  // the scope appear only if they have content, while the others are always there. The threshold
  // section adds only those `bentler` that were triggered, and the penalty is one amount when
  // `tekTutar` is set, otherwise a range from `alt` to `ust`.
  return {
    code: TEBLIG49_REPORT_CODE,
    title: TITLE,
    scope: itemsOf({
      Şirket: baglam.companyName,
      Dönem: baglam.periodLabel ?? `${yil}`,
      Vergi: turAd,
      ...identity,
    }),
    sections: [
      listed('Sonuç', { Değerlendirme: result.sonucCumlesi }),
      ...(uyarilar.length
        ? [{ type: 'warning', level: 'uyari', title: 'Uyarılar', messages: uyarilar } as const]
        : []),
      {
        type: 'table',
        heading: 'Kalemler',
        columns: [
          { key: 'kod', label: 'Kod', weight: 0.7 },
          { key: 'kalem', label: 'Kalem', weight: 4 },
          { key: 'tutar', label: 'Tutar', type: 'para', weight: 2 },
          { key: 'durum', label: 'Durum', weight: 1.6 },
          { key: 'gerekce', label: 'Gerekçe', weight: 4 },
        ],
        rows: kalemSatirlari(result),
      },
      ...(outside.length
        ? [
            listed(
              'Kapsam dışı kalemler',
              Object.fromEntries(outside.map(({ ad, tutarMinor }) => [ad, formatMoneyMinor(tutarMinor)])),
            ),
          ]
        : []),
      listed('Eşik kontrolleri', {
        'Tekil eşik': lira(esikler.tekil),
        ...Object.fromEntries(
          kontroller.map(({ baslik, tutar, esik, asildi }) => [
            baslik,
            `${lira(tutar)}; eşik ${lira(esik)}${asildi ? ', aşıldı' : ''}`,
          ]),
        ),
        ...Object.fromEntries(
          bentler.filter(({ tetiklendi }) => tetiklendi).map(({ madde, baslik }) => [madde, baslik]),
        ),
      }),
      listed('Süreler ve ceza', {
        'Beyannamenin son günü': sonGunMetni(sureler.beyannameSonGunu),
        'Tasdik raporunun son günü': sonGunMetni(sureler.uygulananSonGun),
        'Özel usulsüzlük cezası': ceza.tekTutar ? lira(ceza.alt) : `${lira(ceza.alt)} – ${lira(ceza.ust)}`,
      }),
      listed(
        'Yasal notlar',
        Object.fromEntries(result.yasalNotlar.map(({ baslik, metin }) => [baslik, metin])),
      ),
    ],
    footnotes: [sureler.not, result.kapsamDisiNotu],
    disclaimer: result.sorumlulukNotu,
  };
}

/** From what was stored, not from today's parameters. */
export function kayitliTeblig49Belgesi(ctx: Access, id: string) {
  // `requireEvaluation` checks the access before anything is shown. `toKayit` puts a notice about
  // an outdated check first among the warnings, so the document carries it although its figures
  // are the stored ones.
  const record = toKayit(ctx.db, requireEvaluation(ctx, id));
  noteBooks(settledBook(tasdikEvaluations, id));
  // Happens when the stored JSON no longer fits the schema of a result.
  if (!record.sonuc)
    throw new ZvError('DOGRULAMA', 'Kayıtlı sonucun biçimi okunamadı; değerlendirmeyi yeniden kaydedin.');
  // The source is the name of the PDF if there was one, otherwise the label of the way the check
  // was entered.
  const document = teblig49Belgesi(record.sonuc, {
    Mükellef: record.unvan,
    'Vergi kimlik no': record.vkn,
    'Beyanname dönemi': record.beyannameDonemi,
    Kaynak: record.pdfDosyaAdi ?? TEBLIG49_KAYNAK_ADLARI[record.kaynak],
    'Kayıt zamanı': formatDateTime(record.createdAt),
  });
  return { document, result: record.sonuc };
}

export function belge(ctx: Access, input: InputOf<typeof teblig49Rapor>) {
  if (input.kaynak === 'kayit') return kayitliTeblig49Belgesi(ctx, input.id);
  // Unsaved input is judged with the present parameters. The identity comes from the caller, and
  // without one its lines simply drop out of the scope.
  const { result } = evaluateCheck(ctx, input.girdi);
  const { unvan, vkn, donem } = input.kimlik ?? {};
  return {
    document: teblig49Belgesi(result, { Mükellef: unvan, 'Vergi kimlik no': vkn, 'Beyanname dönemi': donem }),
    result,
  };
}

/**
 * Works on saved checks alone; a report on unsaved input goes through `belge` and gets no annex.
 */
export const TEBLIG49_REPORT: ReportDefinition = {
  code: TEBLIG49_REPORT_CODE,
  moduleId: 'uyum',
  title: TITLE,
  description: 'Kayıtlı bir tasdik kontrolünün sonucu, kapsam tablosu ekiyle.',
  permission: 'export',
  params: [
    {
      key: 'kayit',
      label: 'Kayıtlı kontrol',
      type: 'metin',
      required: true,
      hint: 'Tasdik Kayıtları ekranındaki kontrollerden biri.',
    },
  ],
  choices: { kayit: choicesOf(tasdikEvaluations, tasdikEvaluations.taxpayerName) },
  build(params, ctx) {
    // A missing choice becomes an empty id, which leaves the error to `requireEvaluation`.
    const { document, result } = kayitliTeblig49Belgesi(ctx, textParam(params, 'kayit')?.trim() ?? '');
    // The tax of the stored result decides, so the annex fits the check whatever is selected
    // elsewhere.
    const scope = result.vergiTuru === 'GV' ? REHBER_GV_KAPSAM : REHBER_KV_KAPSAM;
    // The number in front keeps two entries with the same heading apart, which would otherwise
    // share one key.
    const annex = listed(
      'Ek: tasdik kapsamı',
      Object.fromEntries(scope.map(({ no, baslik, mevzuat }) => [`${no}. ${baslik}`, mevzuat])),
    );
    return { ...document, sections: [...document.sections, annex] };
  },
};
