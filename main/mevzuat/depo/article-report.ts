/*
 * Turns one article of a stored legislation document into a report, and into a short assessment of
 * how far its text can be relied on. Both builders read the article through the same parameter
 * handling, so the same parameters lead to the same document, version and article in each. A
 * missing article doesn't stop either of them: the report prints a warning in place of the text,
 * and the assessment raises a finding. Only a missing document or version ends in an error.
 */
import { ZvError } from '#shared/errors/zv-error.ts';
import { anahtarOlustur, maddeTuruOnekten, noTemizle } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import { MEVZUAT_MADDE_REPORT_CODE, MEVZUAT_MADDE_ROUTE } from '#shared/mevzuat/yerler.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem, ExecutiveSummary } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDate } from '#shared/text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { compareText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import { listMevzuatAdlari } from '../../db/stores/mevzuat/depo/documents.ts';
import type { RecordChoices } from '../../rapor/definitions/record-choices.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { depoHedefi } from '../pano/store-report.ts';
import { maddeyiOku } from './article.ts';
import {
  depoEskiMi,
  ekranParametreleri,
  KAYNAK,
  KONSOLIDE_NOTU,
  kapsamOf,
  sorumlulukNotu,
} from './report-parts.ts';
import { bosluklu } from './search-report.ts';

/** The screen sends an article's key, the report centre what somebody typed: "32/c", "geçici 17". */
function articleKey(asked: string | null): string | null {
  // A text with a colon is taken as a finished key and passed on unchanged. Otherwise whatever
  // stands before the first digit is cut off to get the number, while the kind is read from the
  // whole text: "geçici 17" gives "17" for the number and still shows its prefix to
  // maddeTuruOnekten.
  const no = asked?.includes(':') ? null : noTemizle(asked?.replace(/^\D+/, '') ?? '');
  // If no number comes out, the text goes on as it was typed. A null stays null, which makes
  // maddeyiOku take the first article.
  return asked && no ? anahtarOlustur(maddeTuruOnekten(asked), no) : asked;
}

/**
 * The number becomes part of the label before sorting, so documents with the same name are ordered
 * by their numbers.
 */
const documentChoices: RecordChoices = ({ db }) =>
  listMevzuatAdlari(sharedDataOf(db))
    .map(({ id, ad, numara }) => ({ value: id, label: numara ? `${ad} (${numara})` : ad }))
    .sort((a, b) => compareText(a.label, b.label));

/** As the article screen's address names it. */
function okunan(db: Db, params: ReportParams) {
  const belgeId = textParam(params, 'belge');
  // Only the document is required. A version or article left out is filled in by maddeyiOku with
  // the current version and the first article.
  if (!belgeId) throw new ZvError('DOGRULAMA', 'Önce mevzuat deposundan bir belge açın.');
  return maddeyiOku(db, {
    belgeId,
    surumId: textParam(params, 'surum'),
    anahtar: articleKey(textParam(params, 'madde')),
    q: textParam(params, 'q') ?? '',
  });
}

/**
 * Joins just the parts that have content, so a change note with a law number but no article number
 * reads "7 sayılı", without a trailing comma.
 */
const tarihli = (...parts: (string | null | false)[]): string => parts.filter(Boolean).join(', ');

/**
 * The document section and the closing responsibility note are part of each report. Between them
 * stands either the article's text or a warning. The three tables appear only when they have rows:
 * with no article the optional chaining gives undefined, which adds no section, just as an empty
 * list does.
 */
function maddeBelgesi(db: Db, params: ReportParams, now: Date): ReportDocument {
  // From maddeyiOku, ileti is a text exactly when madde is null, so the two branches of the
  // article section cover both cases.
  const { belge, surum, madde, ileti } = okunan(db, params);
  return {
    code: MEVZUAT_MADDE_REPORT_CODE,
    title: madde ? `${belge.ad}, ${madde.etiket}` : belge.ad,
    scope: kapsamOf(now),
    sections: [
      {
        type: 'keyValue',
        heading: 'Belge',
        items: [
          { label: 'Tür', value: belge.turAdi },
          { label: 'Numara', value: belge.numara },
          { label: 'Kaynak', value: belge.kaynakAdi },
          { label: 'Resmî Gazete tarihi', value: belge.resmiGazeteTarihi, type: 'tarih' },
          { label: 'Resmî Gazete sayısı', value: belge.resmiGazeteSayisi },
          {
            label: 'Okunan sürüm',
            value: `${surum.surumNo}${surum.guncel ? ' (güncel)' : ''}, ${formatDate(surum.erisimTarihi)} tarihinde alındı`,
          },
        ],
      },
      madde
        ? {
            type: 'paragraph',
            heading: [madde.etiket, madde.baslik, madde.yururluk === 'mulga' && 'Mülga']
              .filter(Boolean)
              .join(' · '),
            text: bosluklu(madde.parcalar),
          }
        : { type: 'warning', level: 'uyari', messages: [ileti ?? 'Bu sürümde madde yok.'] },
      ...(madde?.ibareler.length
        ? [
            {
              type: 'table' as const,
              heading: 'Değişiklik notları',
              columns: [
                { key: 'tur', label: 'Değişiklik', weight: 2 },
                { key: 'kapsam', label: 'Yeri', weight: 2 },
                { key: 'tarih', label: 'Tarihi', type: 'tarih' as const },
                { key: 'kanun', label: 'Değiştiren', weight: 2 },
                { key: 'yururluk', label: 'Yürürlük', type: 'tarih' as const },
              ],
              rows: madde.ibareler.map((ibare) => ({
                tur: ibare.turAdi,
                kapsam: ibare.kapsam,
                tarih: ibare.tarih,
                kanun: tarihli(
                  ibare.kanunNo && `${ibare.kanunNo} sayılı`,
                  ibare.maddeNo && `madde ${ibare.maddeNo}`,
                ),
                yururluk: ibare.yururlukTarihi,
              })),
            },
          ]
        : []),
      ...(madde?.atiflar.length
        ? [
            {
              type: 'table' as const,
              heading: 'Bu maddenin andığı hükümler',
              columns: [
                { key: 'metin', label: 'Metindeki atıf', weight: 3 },
                { key: 'aciklama', label: 'Hüküm', weight: 3 },
              ],
              rows: madde.atiflar.map(({ metin, aciklama }) => ({ metin, aciklama })),
            },
          ]
        : []),
      ...(madde?.atifVerenler.length
        ? [
            {
              type: 'table' as const,
              heading: 'Bu maddeyi anan hükümler',
              columns: [
                { key: 'belge', label: 'Belge', weight: 3 },
                { key: 'madde', label: 'Madde', weight: 1 },
                { key: 'metin', label: 'Metindeki atıf', weight: 3 },
              ],
              rows: madde.atifVerenler.map((veren) => ({
                belge: veren.belgeAdi,
                madde: veren.maddeEtiketi,
                metin: veren.atifMetni,
              })),
            },
          ]
        : []),
      sorumlulukNotu(
        madde?.atifVerenSinirli ? ['Bu maddeyi anan başka hükümler de olabilir; liste sınırlıdır.'] : [],
      ),
    ],
    footnotes: [KONSOLIDE_NOTU],
  };
}

/** Whether the shown text may be relied on today. */
export function maddeOzeti(db: Db, params: ReportParams, now: Date): ExecutiveSummary {
  // Reads the article again from the parameters instead of taking the finished report, so it can
  // be called without building that first.
  const { belge, surum, madde, ileti } = okunan(db, params);
  // The link names the document but neither version nor article. A finding about an old version or
  // a missing article must not lead back to the same place.
  const here = { hedef: hedef(MEVZUAT_MADDE_ROUTE, { parametreler: { belge: belge.id } }) };
  // Staleness is judged by when the document was last fetched, not by the date of the version
  // being read.
  const stale = depoEskiMi(belge.erisimTarihi, now);
  // Each entry is either a finding or false, and the false ones are filtered out below. The first
  // two exclude each other, because a repealed article is one that was found. A repealed article
  // read in an old version of a stale document gives three findings, one "yuksek" and two "orta".
  const items: (AttentionItem | false)[] = [
    ileti !== null && maddeOlustur('yuksek', ileti, { ...here, zorunlu: true }),
    madde?.yururluk === 'mulga' &&
      maddeOlustur('yuksek', `${madde.etiket} mülga (yürürlükten kaldırılmış).`, { zorunlu: true }),
    !surum.guncel &&
      maddeOlustur('orta', `Eski bir sürümü (${surum.surumNo}) okuyorsunuz; güncel metin başka olabilir.`, {
        ...here,
        zorunlu: true,
      }),
    stale &&
      maddeOlustur(
        'orta',
        `Metin en son ${formatDate(belge.erisimTarihi)} tarihinde kaynağından alındı; o günden sonra değişmiş olabilir.`,
        depoHedefi(),
      ),
  ];
  // Notes without a date drop out through the empty array. The dates are sorted as plain text, so
  // the last one is the latest only while they are written year first: of "2019-03-01" and
  // "2021-07-15" the second is taken. Without an article or a dated note the result is undefined,
  // and the sentence about the last change is left empty.
  const last = madde?.ibareler
    .flatMap(({ tarih }) => tarih ?? [])
    .sort()
    .at(-1);
  // The only step offered is downloading the document again, and only when it is stale. The other
  // findings come without a step.
  return buildExecutiveSummary({
    kod: MEVZUAT_MADDE_REPORT_CODE,
    konu: madde ? `${belge.ad}, ${madde.etiket}` : belge.ad,
    yargiEk: last ? `Maddedeki son değişiklik notu ${formatDate(last)} tarihli.` : '',
    bulgular: items.filter((item) => item !== false),
    yol: stale
      ? [
          adimOlustur(
            'Belgeyi Ayarlar ve Hesabım ekranının Mevzuat deposu sekmesinden yeniden indirin.',
            depoHedefi(),
          ),
        ]
      : [],
    dayanak: [`${KAYNAK}: ${belge.kaynakAdi}`],
    kapsam: `Sürüm ${surum.surumNo}${surum.guncel ? ' (güncel)' : ''}.`,
    uyarilar: [MEVZUAT_HUKUKI_NOT],
  });
}

/**
 * The parameter names here must match those that okunan reads, since the values are looked up by
 * name. Only the document has a list of choices; the article can be typed freely and is turned
 * into a key when the report is built.
 */
export const maddeRaporu: ReportDefinition = {
  code: MEVZUAT_MADDE_REPORT_CODE,
  moduleId: 'uyum',
  title: 'Mevzuat Maddesi',
  description: 'Bir mevzuat maddesinin metni, değişiklik notları ve atıfları.',
  permission: 'read',
  choices: { belge: documentChoices },
  params: ekranParametreleri({ belge: 'Belge', surum: 'Sürüm', madde: 'Madde', q: 'Aranan ifade' }),
  // Takes the shared data of the connection, the same source that documentChoices lists from, so
  // an id picked there can be found here.
  build: (params, ctx) => maddeBelgesi(sharedDataOf(ctx.db), params, ctx.now),
};
