/*
 * Turns one stored Gazette analysis into a report document, and into a summary of what in it still
 * waits for a person. Both begin with the same lookup, which takes the analysis named in the
 * parameters or else the first one listed, and both read through the shared data behind the given
 * database. The document lays out warnings, a table of cards, a section per card and the source.
 * The summary counts unseen cards and missing documents and turns the counts into findings and
 * steps. The registering function at the end offers both under one report code.
 */
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import {
  acikMi,
  MEVZUAT_ANALIZ_DURUM_ADLARI,
  MEVZUAT_ANALIZ_KAYNAK_ADLARI,
} from '#shared/mevzuat/kart/adlar.ts';
import { MEVZUAT_ANALIZ_REPORT_CODE, MEVZUAT_ANALIZ_ROUTE } from '#shared/mevzuat/yerler.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem, GuidanceStep } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDate } from '#shared/text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatAnalizleri } from '../../db/schema/index.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import { listMevzuatAnalizleri, type MevzuatAnalizi } from '../../db/stores/mevzuat/analyses.ts';
import { listMevzuatKartlari } from '../../db/stores/mevzuat/cards.ts';
import { registerOzetSaglayici, type SummaryProvider } from '../../rapor/assessment/providers.ts';
import { offerReports, type ReportDefinition } from '../../rapor/definitions/registry.ts';
import { hedefMetniOf, kartBolumu } from './card-report.ts';
import { eksikBelgeler } from './detail.ts';
import { okuMetinler } from './stored-json.ts';
import { kartDto } from './views.ts';

/** The report's parameter that names an analysis. */
const ANALIZ = 'analiz';

/** The named analysis; the last one without a name. */
function analizOf(db: Db, params: ReportParams): MevzuatAnalizi {
  const id = textParam(params, ANALIZ);
  // Only a blank id takes the fallback. An id that matches no row ends in the error below, so the
  // reader is not shown a different analysis by mistake. With no id and an empty list, index 0
  // gives undefined and the same error follows.
  const found = id ? findById({ db }, mevzuatAnalizleri, id) : listMevzuatAnalizleri(db, 1)[0];
  if (!found) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Analiz kaydı'));
  return found;
}

function build(params: ReportParams, ctx: { db: Db }): ReportDocument {
  // Analyses are read from the shared data, so a request made for the temporary company finds the
  // same ones.
  const db = sharedDataOf(ctx.db);
  const analysis = analizOf(db, params);
  // The table rows and the card sections are made from the same converted cards, in the same
  // order.
  const cards = listMevzuatKartlari(db, analysis.id).map(kartDto);
  const uyarilar = okuMetinler(analysis.uyariJson);
  const { gazeteTarihi, gazeteSayisi, kaynakTuru } = analysis;
  // Date and issue number may each be missing: the filter drops the empty one, and if both are
  // gone the join gives an empty string, which falls through to 'Bilinmiyor'. The warnings section
  // is left out when there are none.
  return {
    code: MEVZUAT_ANALIZ_REPORT_CODE,
    title: TITLE,
    subtitle: analysis.baslik,
    scope: [
      {
        label: 'Resmî Gazete',
        value:
          [gazeteTarihi && formatDate(gazeteTarihi), gazeteSayisi].filter(Boolean).join(' / ') ||
          'Bilinmiyor',
      },
      { label: 'Durum', value: MEVZUAT_ANALIZ_DURUM_ADLARI[analysis.durum] },
    ],
    sections: [
      ...(uyarilar.length
        ? [{ type: 'warning', level: 'uyari', title: 'Analizin uyarıları', messages: uyarilar } as const]
        : []),
      {
        type: 'table',
        heading: 'Değişiklik kartları',
        columns: [
          { key: 'sira', label: 'No', type: 'tamsayi' },
          { key: 'hedef', label: 'Değişen yer', weight: 4 },
          { key: 'islem', label: 'İşlem', weight: 1.5 },
          { key: 'yururluk', label: 'Yürürlük', type: 'tarih' },
          { key: 'durum', label: 'İnceleme' },
        ],
        rows: cards.map((card) => ({
          sira: card.sira,
          hedef: hedefMetniOf(card),
          islem: card.islemAdi ?? 'Elle incelenecek',
          yururluk: card.yururlukTarihi,
          durum: card.incelemeDurumAdi,
        })),
      },
      ...cards.map((card) => kartBolumu(card)),
      {
        type: 'keyValue',
        heading: 'Kaynak',
        items: [
          { label: 'Kaynak türü', value: MEVZUAT_ANALIZ_KAYNAK_ADLARI[kaynakTuru] },
          { label: 'Adres', value: analysis.kaynakUrl },
          { label: 'Erişim', value: analysis.erisimTarihi, type: 'tarihsaat' },
          { label: 'Belge özeti (SHA-256)', value: analysis.belgeSha256 },
          {
            label: 'Ayrıştırıcı',
            value: `${analysis.ayristiriciSurumu} (program ${analysis.programSurumu})`,
          },
        ],
      },
    ],
    disclaimer: MEVZUAT_HUKUKI_NOT,
  };
}

/**
 * This may stand below build, which reads it only when called, but must stay above analizReport,
 * which reads it while the module loads.
 */
const TITLE = 'Resmî Gazete Analizi';

export const analizReport: ReportDefinition = {
  code: MEVZUAT_ANALIZ_REPORT_CODE,
  moduleId: 'uyum',
  title: TITLE,
  description:
    'Bir Resmî Gazete analizinin bütün değişiklik kartları: eski ve yeni metin, yürürlük, inceleme durumu ve notlar.',
  permission: 'read',
  params: [
    {
      key: ANALIZ,
      label: 'Analiz kaydı',
      type: 'metin',
      hint: 'Gazete analizi ekranındaki rapor düğmesi doldurur. Boş bırakılırsa son analiz yazdırılır.',
    },
  ],
  build,
};

/** What of an analysis still asks for a person. */
export const analizOzeti: SummaryProvider = ({ params, ctx }) => {
  const db = sharedDataOf(ctx.db);
  const analysis = analizOf(db, params);
  const cards = listMevzuatKartlari(db, analysis.id);
  // Findings and steps all lead to this analysis on the same screen; only the reference text
  // differs.
  const target = (referans: string) => ({
    hedef: hedef(MEVZUAT_ANALIZ_ROUTE, { parametreler: { analiz: analysis.id }, referans }),
  });
  // The cards to be read by hand are counted within the unseen ones, so the two findings below
  // split them without overlap: 5 unseen cards, 2 of them 'elle', are reported as 2 and 3.
  const unseen = cards.filter(({ incelemeDurumu }) => incelemeDurumu === 'yeni');
  const byHand = unseen.filter(({ tur }) => tur === 'elle').length;
  // Taken from all cards, so a missing document is still reported after its card has been
  // reviewed.
  const missing = eksikBelgeler(cards);
  const uyarilar = okuMetinler(analysis.uyariJson);
  const open = acikMi(analysis.durum);
  // A condition that does not hold leaves false in the list, which is filtered out before the
  // summary is built.
  const items: (AttentionItem | false)[] = [
    analysis.durum === 'hata' &&
      maddeOlustur('yuksek', analysis.hataIletisi ?? 'Analiz tamamlanamadı.', target('Analiz')),
    byHand > 0 &&
      maddeOlustur(
        'yuksek',
        `${byHand} hüküm kart olarak çözülemedi; metinlerini siz okumalısınız.`,
        target('Elle incelenecek'),
      ),
    unseen.length > byHand &&
      maddeOlustur('orta', `${unseen.length - byHand} değişiklik kartı henüz incelenmedi.`, target('Yeni')),
    missing.length > 0 &&
      maddeOlustur(
        'orta',
        `${missing.length} belge depoda olmadığı için önceki metni gösterilemiyor.`,
        target('Depoda olmayan belgeler'),
      ),
    ...uyarilar.map((text) => maddeOlustur('orta', text, target('Uyarılar'))),
  ];
  // The first step covers every unseen card, including those the findings list apart as to be read
  // by hand.
  const steps: (GuidanceStep | false)[] = [
    unseen.length > 0 && adimOlustur('Yeni kartları inceleyip durumlarını işaretleyin.', target('Yeni')),
    missing.length > 0 &&
      adimOlustur(
        'Eksik belgeleri depoya indirip önceki metinleri yenileyin.',
        target('Depoda olmayan belgeler'),
      ),
  ];
  // Spreading false adds no key, so eksikNeden exists only while the analysis is open and its
  // counts may still change.
  return buildExecutiveSummary({
    kod: MEVZUAT_ANALIZ_REPORT_CODE,
    konu: 'Resmî Gazete analizi',
    ...(open && { eksikNeden: 'analiz henüz bitmedi.' }),
    bulgular: items.filter((item) => item !== false),
    yol: steps.filter((step) => step !== false),
    dayanak: [`${analysis.baslik} (${MEVZUAT_ANALIZ_KAYNAK_ADLARI[analysis.kaynakTuru]})`],
    kapsam: `${cards.length} değişiklik kartı.`,
  });
};

/**
 * The summary is registered by report code, so it has to be the code that analizReport carries.
 */
export function registerAnalizReports(): void {
  offerReports(analizReport);
  registerOzetSaglayici(MEVZUAT_ANALIZ_REPORT_CODE, analizOzeti);
}
