/*
 * Turns an evaluated rating state into a report document, an executive summary and an appendix for
 * other reports. The points are worked out before the state gets here; this code only lays them
 * out and words them. The factory at the end reads the state for a company and hands the two
 * renderers to the shared run report. The document and the appendix share the same table sections,
 * so both show the same rows. Each renderer also has to cope with a state that has no template.
 */
import {
  BANKA_RATING_SORUMLULUK,
  degerMetni,
  RATING_TITLE,
  shortNumber,
} from '#shared/banka/rating/texts.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import type { RatingState } from '#shared/contracts/banka/rating.ts';
import type { FigureStatus } from '#shared/money/figure.ts';
import { BANKA_RATING_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import { type ExecutiveSummary, FINANS } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR, EMPTY_VALUE } from '#shared/text/display.ts';
import { createRunReport } from '../../analiz/reports/run-report.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { warningSection } from '../reports/bank-report.ts';
import { ratingDurumOf } from './state.ts';

const TITLE = `${RATING_TITLE} raporu`;
/**
 * Limits the findings of the summary only; the steps it advises still look at all rows without
 * points.
 */
const MOST_NAMED_ROWS = 6;

/**
 * Without a template there are no rows or totals to show, so one notice with the state's own
 * message takes the place of both sections.
 */
function ratingBolumleri({ sablon, mesaj, satirlar, toplam, enYuksek, not }: RatingState): ReportSection[] {
  if (!sablon) return [{ type: 'warning', level: 'bilgi', title: 'Cetvelin durumu', messages: [mesaj] }];
  // Spread into the point columns and the totals alike, so that they are shown with the same two
  // decimals.
  const points = { type: 'sayi', decimals: 2 } as const;
  // In the value column a choice comes before a number, since a row with a choice is told by its
  // words. Where no grade was given, its place holds the reason instead.
  return [
    {
      type: 'table',
      heading: 'Cetvel satırları',
      sheetName: 'Derecelendirme cetveli',
      source: `Şablon: ${sablon.ad} · ${sablon.kaynak}`,
      landscape: true,
      columns: [
        { key: 'kod', label: 'Kod' },
        { key: 'grup', label: 'Grup' },
        { key: 'ad', label: 'Gösterge' },
        { key: 'kaynakMetni', label: 'Kaynak' },
        { key: 'deger', label: 'Değer / seçim' },
        { key: 'puan', label: 'Puan', ...points },
        { key: 'agirlik', label: 'En yüksek puan', ...points },
      ],
      rows: satirlar.map(({ kod, grup, ad, kaynakMetni, agirlik, ...row }) => ({
        kod,
        grup,
        ad,
        kaynakMetni,
        agirlik,
        deger: row.secim ?? degerMetni(row.deger?.value, row.birim),
        puan: figureCell(row.puan),
      })),
    },
    {
      type: 'keyValue',
      heading: 'Toplam ve not',
      items: [
        { label: 'Toplam puan', value: figureCell(toplam), ...points },
        { label: 'Şablondaki en yüksek puan', value: figureCell(enYuksek), ...points },
        { label: 'Not', value: not.etiket ?? not.neden ?? BILGI_BEKLENIYOR },
      ],
    },
  ];
}

function ratingDocument(state: RatingState, company: string): ReportDocument {
  const { sablon, analiz } = state;
  const scope = [
    { label: 'Şirket', value: company },
    { label: 'Şablon', value: sablon?.ad ?? 'Yüklenmemiş' },
  ];
  // Starts with the scope lines and adds where the template and the figures come from. Each part
  // that can be absent has its own words, so the block keeps its shape without a template or an
  // analysis.
  const identity = [
    ...scope,
    { label: 'Şablon kaynağı', value: sablon?.kaynak ?? EMPTY_VALUE },
    { label: 'Şablon bankası', value: sablon?.banka ?? EMPTY_VALUE },
    { label: 'Şablon yüklenme zamanı', value: formatDateTime(sablon?.yuklenme) },
    { label: 'Analiz dönemi', value: analiz?.donem ?? 'Analiz çalıştırması yok' },
  ];
  // Also complete without a template: the identity, the notice and the closing statement of
  // responsibility remain.
  return {
    code: BANKA_RATING_REPORT_CODE,
    title: TITLE,
    subtitle: analiz ? `${company} · ${analiz.donem}` : company,
    scope,
    sections: [
      { type: 'keyValue', heading: 'Künye', items: identity },
      ...ratingBolumleri(state),
      ...warningSection('Uyarılar', state.uyarilar),
      { type: 'paragraph', text: BANKA_RATING_SORUMLULUK },
    ],
    footnotes: [
      'Puanlar yüklenen şablondaki eşik ve puan tablolarından okunur; program puan veya ağırlık tahmin etmez.',
    ],
  };
}

/** The schedule as an appendix of another report; without a template, nothing. */
export function ratingAppendix(state: RatingState): ReportSection[] {
  // An empty list lets the other report spread the result without asking first whether there is a
  // template.
  if (!state.sablon) return [];
  // The appendix has no identity block, so the template's name and source are told here, along
  // with the statement of responsibility.
  const text = `Şablon: ${state.sablon.ad} (${state.sablon.kaynak}). ${BANKA_RATING_SORUMLULUK}`;
  // The state's warnings are not part of the appendix; a report that needs them has to add them
  // itself.
  return [
    { type: 'paragraph', heading: 'Ek: Banka derecelendirme cetveli', text },
    ...ratingBolumleri(state),
  ];
}

/**
 * Gives each step the same responsible party, so callers supply only the words and the target.
 */
const step = (text: string, target: ReturnType<typeof hedef>) =>
  adimOlustur(text, { hedef: target, sorumlu: FINANS });
const onScreen = (referans: string) => hedef(BANK_ROUTES.rating, { referans });

/**
 * The first member of each pair is compared with the input kind of the rows, so it must stay one
 * of those values. The order here is the order in which the steps are shown. Ratios are not typed
 * on the rating screen, hence the last target leads to the upload page.
 */
const STEPS = [
  ['nitel', step('Nitel satırlarda seçiminizi yapın.', onScreen('Nitel seçimler'))],
  ['elle', step('Elle girilecek nicel değerleri yazın.', onScreen('Elle değerler'))],
  [
    'oran',
    step('Oran kaynaklı satırlar için mizan yükleyip analizi çalıştırın.', hedef('/veri/belge-yukle')),
  ],
] as const;

/**
 * Typed over the full set of statuses, so a new status does not compile until its wording is
 * decided.
 */
const DOUBTS: Readonly<Record<FigureStatus, string>> = {
  kesin: '',
  tahmini: ' (tahmini oranlarla)',
  kismi: ' (kısmi; eksik satırlar var)',
  eksik: '',
};

/**
 * With a partial total of 30 out of 100 and no grade it reads: Toplam puan 30 (kısmi; eksik
 * satırlar var), şablondaki en yüksek puan 100; not: belirlenmedi.
 */
function verdictOf({ toplam, enYuksek, not }: RatingState): string {
  // Only an absent total ends here. A total of zero is a result and is written out.
  if (toplam.value === null) return 'Toplam puan hesaplanamadı.';
  const total = shortNumber(toplam.value) + DOUBTS[toplam.status];
  return `Toplam puan ${total}, şablondaki en yüksek puan ${shortNumber(enYuksek.value ?? EMPTY_VALUE)}; not: ${not.etiket ?? 'belirlenmedi'}.`;
}

function ratingOzeti(state: RatingState, company: string): ExecutiveSummary {
  const { sablon, analiz } = state;
  const common = {
    kod: BANKA_RATING_REPORT_CODE,
    konu: 'Banka derecelendirme cetveli',
    kapsam: `${company}; ${analiz ? `analiz dönemi ${analiz.donem}` : 'analiz çalıştırması yok'}; ${sablon ? `şablon: ${sablon.ad}` : 'şablon yüklenmemiş'}.`,
  };
  // Nothing can be judged without a template, so the summary carries a reason in place of a
  // verdict, and its single step is to load one.
  if (!sablon)
    return buildExecutiveSummary({
      ...common,
      eksikNeden: 'şablon yüklenmediği için cetvel boştur ve puan üretilmedi.',
      bulgular: [],
      yol: [
        step('Bankanın cetvelinden hazırlanmış şablon dosyasını (JSON) yükleyin.', onScreen('Şablon yükle')),
      ],
      dayanak: ['Yüklenen şablon dosyası'],
    });
  // Rows that scored zero are not among these; they have points, only none to gain from more data.
  const unscored = state.satirlar.filter((row) => row.durum === 'eksik');
  // With eight rows unscored, the first six become findings. If only the eighth waits for a typed
  // value, it is not named, but the step for typed values is still listed, because the steps are
  // chosen from all eight.
  return buildExecutiveSummary({
    ...common,
    yargiEk: verdictOf(state),
    bulgular: unscored.slice(0, MOST_NAMED_ROWS).map(({ kod, ad, neden }) =>
      maddeOlustur('orta', `${ad}: ${neden ?? 'puan bilinmiyor.'}`, {
        hedef: { ...onScreen(ad), satir: kod },
        sorumlu: FINANS,
      }),
    ),
    yol: STEPS.filter(([input]) => unscored.some((row) => row.girdi === input)).map(([, one]) => one),
    dayanak: ['Yüklenen şablon dosyası', 'Analiz oranları', 'Kullanıcı seçimleri'],
    uyarilar: [BANKA_RATING_SORUMLULUK],
  });
}

/**
 * Joins the pieces above into one definition; the loader supplies the state that both the document
 * and the summary are typed to take.
 */
export const createRatingReport = (): ReportDefinition => ({
  ...createRunReport<RatingState>(
    {
      code: BANKA_RATING_REPORT_CODE,
      title: TITLE,
      description: 'Şirketin, yüklenen banka şablonuna göre satır satır puanı, toplamı ve notu.',
      document: ratingDocument,
      summary: ratingOzeti,
    },
    (companyId, choice, ctx) => {
      // Comes before the company and its rating are read, so a caller without access gets nothing
      // of either.
      ctx.assertCompanyAccess(companyId);
      return {
        companyLabel: companyLabel(requireCompany(ctx.db, companyId)),
        view: ratingDurumOf(ctx.db, companyId, choice),
      };
    },
  ),
  moduleId: 'banka',
});
