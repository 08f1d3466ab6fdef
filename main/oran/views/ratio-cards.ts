/*
 * Builds the full card of each ratio from what the run has stored: the result row, the detail kept
 * with it and the findings. ratioCards joins rows and comments by ratio code, cardOf fills in the
 * card, and termCard shapes the numerator and the denominator. No ratio is calculated here; where
 * the stored detail lacks a field, cardOf supplies a default.
 */
import { BAND_CODE_LABELS, NOT_APPLICABLE_BAND_CODE, storedBandCodeOf } from '#shared/analiz/bands.ts';
import type { RatioCard } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { figureUnitOf } from '#shared/oran/definitions/definition.ts';
import { thresholdOrigin, thresholdSourceText } from '#shared/oran/definitions/threshold-source.ts';
import { termUnitOf } from '#shared/text/ratio-value.ts';
import type { FigureDto, SourceRefDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { listFindings, listRatioResults, type RatioResultRow } from '../../db/stores/analiz/run-results.ts';
import { detailOf, ratioComments, ratioFigure, storedBands } from '../ratios/stored-ratio.ts';

/** The ratios of a run as cards, in their stored order. */
export function ratioCards(db: Db, runId: string): RatioCard[] {
  // The findings are read once for the run and looked up by code; a ratio without a finding gets a
  // null comment.
  const comments = ratioComments(listFindings(db, runId));
  return listRatioResults(db, runId).map((row) => cardOf(row, comments.get(row.ratioCode) ?? null));
}

function cardOf(row: RatioResultRow, comment: RatioCard['comment']): RatioCard {
  const detail = detailOf(row);
  const bands = storedBands(row);
  const band = storedBandCodeOf(row.band);
  // The band's label is taken from the bands stored with the row first, and from the general
  // labels only if those have none. A null band keeps a null label. The keys annualized and
  // periodValue exist only on annualized cards, as spreading a falsy value adds nothing.
  return {
    code: row.ratioCode,
    name: row.ratioName,
    group: row.ratioGroup,
    formulaText: row.formulaText,
    unit: row.unit,
    status: row.status,
    direction: detail.direction ?? 'bant_ici_iyi',
    meaning: detail.meaning ?? '',
    value: ratioFigure(row, detail),
    band,
    bandLabel: band && (bands.find((entry) => entry.band === band)?.label ?? bandLabelOf(band)),
    bands,
    thresholdSource: thresholdOrigin(detail),
    thresholdSourceText: thresholdSourceText(detail),
    verificationStatus: detail.verificationStatus ?? 'DOGRULANMALI',
    naceCode: detail.naceCode ?? null,
    numerator: termCard(row.ratioCode, row.numeratorLabel, row.numeratorValue, detail.numeratorSources),
    denominator: termCard(
      row.ratioCode,
      row.denominatorLabel,
      row.denominatorValue,
      detail.denominatorSources,
    ),
    prevValue: detail.prevValue ?? null,
    change: detail.change ?? null,
    missing: detail.missing ?? null,
    comment,
    ...(detail.annualized && { annualized: true, periodValue: detail.periodValue ?? null }),
  };
}

/**
 * The not-applicable code is answered before the label table is indexed; callers must rule out a
 * null band themselves.
 */
export const bandLabelOf = (band: NonNullable<RatioCard['band']>): string =>
  band === NOT_APPLICABLE_BAND_CODE ? 'Uygulanmaz' : BAND_CODE_LABELS[band];

/**
 * Absent sources become an empty list here, because termFigure requires one. Only null counts as
 * missing there: a value of '0' is still 'kesin' and gets no note.
 */
const termCard = (code: string, label: string, value: string | null, sources: SourceRefDto[] = []) => ({
  label,
  value: termFigure(code, label, value, sources),
});

/** One side of a ratio. */
export const termFigure = (
  ratioCode: string,
  label: string,
  value: string | null,
  sources: SourceRefDto[],
): FigureDto => ({
  value,
  status: value === null ? 'eksik' : 'kesin',
  sources,
  unit: figureUnitOf(termUnitOf(ratioCode)),
  ...(value === null && { note: `${label} hesaplanamadı.` }),
});
