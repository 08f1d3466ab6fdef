/*
 * Turns an evaluated summary into report sections in reading order: the verdict as key-value
 * pairs, then the points that need attention, the guidance and the notices. ozetBolumleri calls
 * one builder for each part and spreads the optional ones, so a part with nothing to say can
 * vanish without leaving an empty table. Figures pass through scoreCell and impactCell, which keep
 * an inexact value's status beside it, so that an estimate isn't read as exact. Nothing is kept
 * between calls; the time shown comes from the caller.
 */
import { ENGINE_VERSION } from '#shared/data/versions.ts';
import type { Figure } from '#shared/money/figure.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { NO_ATTENTION, puanMetni } from '#shared/rapor/degerlendirme/build.ts';
import { readableReference } from '#shared/rapor/degerlendirme/consistency.ts';
import { SUMMARY_SEVERITY_LABELS } from '#shared/rapor/degerlendirme/labels.ts';
import {
  ASSESSMENT_LEVEL_LABELS,
  ASSESSMENT_STAGE_LABELS,
  type AttentionPriority,
  type ExecutiveSummary,
} from '#shared/rapor/degerlendirme/summary.ts';
import { attentionText, whenAndWho } from '#shared/rapor/degerlendirme/wording.ts';
import type { ReportCell, ReportColumn, ReportSection } from '#shared/rapor/document.ts';
import { figureNote } from '#shared/rapor/figure-cell.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { numberedTable } from './numbered-table.ts';

export const OZET_BASLIKLARI = {
  blok: 'Genel değerlendirme',
  dikkat: 'Dikkat edilecek noktalar',
  yol: 'Yol gösterme',
} as const;

/**
 * The Record type demands a text for each priority, so a new priority without a label fails to
 * compile here instead of printing an empty cell.
 */
const PRIORITY_TEXT: Readonly<Record<AttentionPriority, string>> = SUMMARY_SEVERITY_LABELS;
/**
 * Shared by the attention and the guidance table; the rows of both must fill the key `sure`.
 */
const WHEN_AND_WHO: ReportColumn = { key: 'sure', label: 'Süre · sorumlu', weight: 3 };

/** A general evaluation as the first sections of its report. */
export const ozetBolumleri = (summary: ExecutiveSummary, { now }: { now: Date }): ReportSection[] => [
  verdictSection(summary, now),
  // The verdict has said already that nothing was judged.
  ...(summary.duzey || summary.dikkat.length ? [attentionSection(summary)] : []),
  ...guidanceSections(summary),
  ...noticeSections(summary),
];

/**
 * Score and level are left out when the summary has none, while the other lines stay in any case.
 * A score figure that exists but holds no value still gets its line, marked as missing by
 * scoreCell.
 */
function verdictSection(summary: ExecutiveSummary, now: Date): ReportSection {
  const { puan, puanEtiketi, duzey, yargi, asama, kapsam, dayanak } = summary;
  return {
    type: 'keyValue',
    heading: OZET_BASLIKLARI.blok,
    items: [
      ...(puan ? [{ label: puanEtiketi || 'Puan', value: scoreCell(puan) }] : []),
      ...(duzey ? [{ label: 'Düzey', value: ASSESSMENT_LEVEL_LABELS[duzey] }] : []),
      { label: 'Yargı', value: yargi },
      { label: 'Aşama', value: ASSESSMENT_STAGE_LABELS[asama] },
      { label: 'Kapsam', value: kapsam },
      { label: 'Dayanak', value: dayanak.join(' · ') || EMPTY_VALUE },
      { label: 'Değerlendirme zamanı', value: formatDateTime(now) },
      { label: 'Motor sürümü', value: ENGINE_VERSION },
    ],
  };
}

function attentionSection({ dikkat, duzey, toplamDikkat }: ExecutiveSummary): ReportSection {
  const heading = OZET_BASLIKLARI.dikkat;
  // An empty list has two meanings. At level 'eksik' there was no data to derive points from,
  // otherwise the evaluation found none; one text for both would pass lacking data off as a good
  // result.
  if (!dikkat.length)
    return {
      type: 'paragraph',
      heading,
      text:
        duzey === 'eksik'
          ? 'Değerlendirme için gerekli veri henüz yok; dikkat edilecek madde çıkarılamadı.'
          : NO_ATTENTION,
    };
  // The list may be a cut of a longer one, and the heading then says so: 5 points out of 12 give
  // "(en önemli 5 / 12)". The sheet name leaves the counts out, so it stays the same from report
  // to report.
  return numberedTable({
    heading:
      toplamDikkat > dikkat.length ? `${heading} (en önemli ${dikkat.length} / ${toplamDikkat})` : heading,
    sheetName: heading,
    columns: [
      { key: 'oncelik', label: 'Öncelik', weight: 2 },
      { key: 'metin', label: 'Dikkat edilecek nokta', weight: 8 },
      { key: 'yer', label: 'Satır / hesap', weight: 3 },
      { key: 'etki', label: 'Parasal etki', type: 'para', weight: 3 },
      WHEN_AND_WHO,
    ],
    rows: dikkat.map((item) => ({
      oncelik: PRIORITY_TEXT[item.oncelik],
      metin: attentionText(item),
      yer: readableReference(item) || EMPTY_VALUE,
      etki: impactCell(item.etki),
      sure: whenAndWho(item) || EMPTY_VALUE,
    })),
    source:
      'Raporun genel değerlendirme sağlayıcısı; parasal etki, ilgili sayının durumuyla (kesin / kısmi / tahmini) yazılır.',
  });
}

/**
 * A step may have no target or no reference in it; its place then shows EMPTY_VALUE. Without steps
 * the empty array disappears in the caller's spread.
 */
function guidanceSections({ yol }: ExecutiveSummary): ReportSection[] {
  if (!yol.length) return [];
  return [
    numberedTable({
      heading: OZET_BASLIKLARI.yol,
      columns: [
        { key: 'adim', label: 'Yapılacak', weight: 9 },
        { key: 'yer', label: 'Gidilecek yer', weight: 3 },
        WHEN_AND_WHO,
      ],
      rows: yol.map((step) => ({
        adim: step.adim,
        yer: step.hedef?.referans || EMPTY_VALUE,
        sure: whenAndWho(step) || EMPTY_VALUE,
      })),
      source: 'Raporun genel değerlendirme sağlayıcısı; yol gösterme programın kural tabanlı önerisidir.',
    }),
  ];
}

/**
 * All notices share one warning section. An empty list yields no section, since a titled warning
 * with nothing under it would only puzzle the reader.
 */
const noticeSections = ({ uyarilar }: ExecutiveSummary): ReportSection[] =>
  uyarilar.length
    ? [{ type: 'warning', level: 'uyari', title: 'Bilmeniz gerekenler', messages: uyarilar }]
    : [];

/**
 * The status is 'eksik' whatever status the figure itself carries, because there is no value to
 * show; figureNote adds its note.
 */
const missingCell = (figure: Figure): ReportCell => ({ value: null, status: 'eksik', ...figureNote(figure) });

/**
 * Absent and missing differ: no figure gives an empty cell, a figure without a value gives a cell
 * marked 'eksik'.
 */
export function scoreCell(score: Figure | undefined): ReportCell {
  if (!score) return null;
  if (!score.value) return missingCell(score);
  const value = `${puanMetni(score)} / 100`;
  // An exact score is plain text such as "82 / 100". Any other status needs the object form, or
  // the reader would take the score for exact.
  return score.status === 'kesin' ? value : { value, status: score.status, ...figureNote(score) };
}

/**
 * Unlike scoreCell this keeps the status for exact amounts too. The amount is converted to minor
 * units for the 'para' column, the currency is fixed to TRY, and the note key is set only when
 * there is a note.
 */
export function impactCell(impact: Figure | undefined): ReportCell {
  if (!impact) return null;
  const { value, status, note } = impact;
  if (!value) return missingCell(impact);
  return { value: decimalToMinor(value), status, currency: 'TRY', ...(note && { note }) };
}
