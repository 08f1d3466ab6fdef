/*
 * Builds the version history report and its executive summary from the local store. Both look at
 * the 'belge' parameter first: without it they describe the list of documents, with it the
 * versions of that one document. The report adds an article by article comparison when both
 * version ids are given as well, while the summary does not read those two. The figures come from
 * belgeListesi, surumGecmisi and karsilastir; the code here only arranges and words them.
 */
import { surumFarkMetni } from '#shared/mevzuat/fark/surum-farki.ts';
import { MEVZUAT_GECMIS_REPORT_CODE, MEVZUAT_GECMIS_ROUTE } from '#shared/mevzuat/yerler.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { ExecutiveSummary } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { type ReportParams, textParam } from '#shared/rapor/params.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { depoHedefi } from '../pano/store-report.ts';
import { karsilastir } from './compare.ts';
import { belgeListesi, surumGecmisi } from './history.ts';
import { ekranParametreleri, KAYNAK, KONSOLIDE_NOTU, kapsamOf, sorumlulukNotu } from './report-parts.ts';

function belgelerTablosu(db: Db): ReportSection {
  // The search is empty and no kind is given, so the list is not narrowed. The heading sets the
  // rows received against the total: 50 rows out of 120 read as "Belgeler (50 / 120)", which shows
  // a shortened list for what it is.
  const { belgeler, toplam } = belgeListesi(db, { ara: '' });
  return {
    type: 'table',
    heading: `Belgeler (${formatInteger(belgeler.length)} / ${formatInteger(toplam)})`,
    sheetName: 'Belgeler',
    columns: [
      { key: 'ad', label: 'Belge', weight: 5 },
      { key: 'tur', label: 'Tür', weight: 2 },
      { key: 'surum', label: 'Sürüm', type: 'tamsayi' },
      { key: 'son', label: 'Son erişim', type: 'tarihsaat', weight: 1.5 },
    ],
    rows: belgeler.map((belge) => ({
      ad: belge.numara ? `${belge.ad} (${belge.numara})` : belge.ad,
      tur: belge.turAdi,
      surum: belge.surumSayisi,
      son: belge.sonErisim,
    })),
  };
}

/**
 * Rows keep the order of surumGecmisi, newest first, so the difference in a row is measured
 * against the row below it. The last row has no older version, and surumFarkMetni words its null.
 */
function surumlerTablosu({ surumler }: ReturnType<typeof surumGecmisi>): ReportSection {
  return {
    type: 'table',
    heading: 'Sürümler',
    sheetName: 'Sürümler',
    columns: [
      { key: 'no', label: 'Sürüm' },
      { key: 'erisim', label: 'Erişim', type: 'tarihsaat', weight: 1.5 },
      { key: 'madde', label: 'Madde', type: 'tamsayi' },
      { key: 'fark', label: 'Önceki sürümden farkı', weight: 4 },
    ],
    rows: surumler.map((surum) => ({
      no: `${surum.surumNo}${surum.guncel ? ' (güncel)' : ''}`,
      erisim: surum.erisimTarihi,
      madde: surum.maddeSayisi,
      fark: surumFarkMetni(surum.farkOzeti),
    })),
  };
}

/**
 * The lookup in farkTablosu is typed by these keys, so a further durum in the comparison needs a
 * label here.
 */
const DURUMLAR = {
  ayni: 'Değişmedi',
  degisti: 'Değişti',
  eklendi: 'Eklendi',
  cikarildi: 'Çıkarıldı',
} as const;

/**
 * The second argument of wording names the side to leave out: 'eklendi' gives the old wording,
 * 'cikarildi' the new one. If a changed paragraph has the pieces "yüzde " (kept), "10" (removed)
 * and "12" (added), the old column reads "yüzde 10" and the new one "yüzde 12". A paragraph added
 * as a whole is missing from the old column, because its own durum equals the side left out.
 */
function farkTablosu({ farklar, ileti, sinirli }: ReturnType<typeof karsilastir>): ReportSection[] {
  /** Only the paragraphs that changed, as they were before or are now. */
  const wording = ({ fikralar }: (typeof farklar)[number], left: 'eklendi' | 'cikarildi') =>
    fikralar
      .filter(({ durum }) => durum !== 'ayni' && durum !== left)
      .map(({ parcalar }) =>
        parcalar
          .filter(({ tur }) => tur !== left)
          .map(({ metin }) => metin)
          .join(''),
      )
      .join('\n');
  // Spreading false adds no property, so the source line appears only for a limited list. A
  // repealed article is labelled as such whatever its durum says, since repeal tells the reader
  // more than a plain change.
  return [
    { type: 'paragraph', heading: 'Karşılaştırma', text: ileti },
    {
      type: 'table',
      heading: 'Değişen maddeler',
      sheetName: 'Farklar',
      ...(sinirli && { source: 'Liste sınırlıdır; sayılar bütün maddeleri kapsar.' }),
      columns: [
        { key: 'madde', label: 'Madde', weight: 1.5 },
        { key: 'durum', label: 'Durum' },
        { key: 'eski', label: 'Önceki hâli', weight: 5 },
        { key: 'yeni', label: 'Yeni hâli', weight: 5 },
      ],
      rows: farklar.map((fark) => ({
        madde: fark.etiket,
        durum: fark.mulgaOldu ? 'Mülga oldu' : DURUMLAR[fark.durum],
        eski: wording(fark, 'eklendi'),
        yeni: wording(fark, 'cikarildi'),
      })),
    },
  ];
}

/**
 * The comparison needs all three ids; with only one of the two versions chosen, the report is made
 * without it. An id that matches no document ends in the error of belgeyiAl, raised inside
 * surumGecmisi.
 */
function gecmisBelgesi(db: Db, params: ReportParams, now: Date): ReportDocument {
  const belgeId = textParam(params, 'belge');
  const onceki = textParam(params, 'onceki');
  const yeni = textParam(params, 'yeni');
  const history = belgeId ? surumGecmisi(db, belgeId) : null;
  return {
    code: MEVZUAT_GECMIS_REPORT_CODE,
    title: history ? `Sürüm Geçmişi: ${history.belge.ad}` : 'Mevzuat Sürüm Geçmişi',
    scope: kapsamOf(now),
    sections: [
      history ? surumlerTablosu(history) : belgelerTablosu(db),
      ...(belgeId && onceki && yeni
        ? farkTablosu(karsilastir(db, { belgeId, oncekiSurumId: onceki, yeniSurumId: yeni }))
        : []),
      sorumlulukNotu(),
    ],
    footnotes: [KONSOLIDE_NOTU],
  };
}

export function gecmisOzeti(db: Db, params: ReportParams): ExecutiveSummary {
  const belgeId = textParam(params, 'belge');
  // Shared by both summaries below, so the basis and the legal warning stay the same whichever
  // branch is taken.
  const summary = {
    kod: MEVZUAT_GECMIS_REPORT_CODE,
    dayanak: [KAYNAK],
    uyarilar: [MEVZUAT_HUKUKI_NOT],
  };
  if (!belgeId) {
    const { belgeler, toplam } = belgeListesi(db, { ara: '' });
    // A document counts as changed once it has a second version, because reading the same text
    // again writes none.
    const changed = belgeler.filter(({ surumSayisi }) => surumSayisi > 1).length;
    // An empty store yields one pressing finding and one step, both pointing to the store's own
    // screen. Otherwise both lists stay empty and the judgement stands alone.
    return buildExecutiveSummary({
      ...summary,
      konu: 'Mevzuat sürüm geçmişi',
      yargiEk: changed
        ? `${formatInteger(changed)} belgenin metni saklandığından beri değişti.`
        : 'Metni değişen belge yok.',
      bulgular: toplam
        ? []
        : [
            maddeOlustur('yuksek', 'Yerel mevzuat deposu boş; gösterilecek sürüm yok.', {
              ...depoHedefi(),
              zorunlu: true,
            }),
          ],
      yol: toplam
        ? []
        : [
            adimOlustur(
              'Ayarlar ve Hesabım ekranının Mevzuat deposu sekmesinden bir kanun indirin.',
              depoHedefi(),
            ),
          ],
      kapsam: `${formatInteger(toplam)} belge.`,
    });
  }
  const { belge, surumler } = surumGecmisi(db, belgeId);
  // Versions come newest first. The judgement therefore covers only the latest step, not the whole
  // history: with versions 3, 2 and 1 it tells how 3 differs from 2.
  const [latest] = surumler;
  // A single version has no farkOzeti, so the count falls back to 0 and no finding is made.
  const repealed = latest?.farkOzeti?.mulgaOlanMadde ?? 0;
  return buildExecutiveSummary({
    ...summary,
    konu: belge.ad,
    yargiEk: latest?.farkOzeti
      ? `Son sürümde ${surumFarkMetni(latest.farkOzeti)}.`
      : 'Belgenin tek sürümü var.',
    bulgular: repealed
      ? [
          maddeOlustur('orta', `Son sürümde ${repealed} madde yürürlükten kalktı.`, {
            hedef: hedef(MEVZUAT_GECMIS_ROUTE, { parametreler: { belge: belge.id } }),
          }),
        ]
      : [],
    kapsam: `${formatInteger(surumler.length)} sürüm.`,
  });
}

/**
 * The parameter keys must match the names that gecmisBelgesi and gecmisOzeti read with textParam;
 * a key renamed on one side would be taken as not given.
 */
export const gecmisRaporu: ReportDefinition = {
  code: MEVZUAT_GECMIS_REPORT_CODE,
  moduleId: 'uyum',
  title: 'Mevzuat Sürüm Geçmişi',
  description: 'Depodaki belgelerin sürümleri; iki sürüm seçilmişse madde madde farkları.',
  permission: 'read',
  params: ekranParametreleri({ belge: 'Belge kaydı', onceki: 'Önceki sürüm', yeni: 'Yeni sürüm' }),
  build: (params, ctx) => gecmisBelgesi(sharedDataOf(ctx.db), params, ctx.now),
};
