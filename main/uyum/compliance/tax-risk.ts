/*
 * Builds two views of a run: the tax risk indicators read back from storage, and a Benford
 * analysis computed afresh from the run's lines. Stored rows are first turned into items with
 * defaults for absent details, then annotated where partner data has changed since the run, then
 * sorted and counted. The Benford path is a generator that loads lines, picks a sample, analyses
 * it and turns the decimals into text for the wire. Nothing is written here; both builders only
 * read from the database.
 */
import type { TaxRiskRecord } from '#engine/calistirma/records/analysis-records.ts';
import { analyzeBenford } from '#engine/uyum/benford/benford.ts';
import { benfordInputs } from '#engine/uyum/benford/sample.ts';
import type { BenfordView, VergiRiskiView } from '#shared/contracts/uyum/tax-risk.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Decimal, decimalText, toRatio } from '#shared/money/decimal.ts';
import { missing } from '#shared/money/figure.ts';
import { settledFigures } from '#shared/money/settled.ts';
import { compareText } from '#shared/text/folding.ts';
import {
  BENFORD_CHI_CRITICAL,
  BENFORD_CONFORMITY_LABELS,
  BENFORD_MAD_LIMITS,
  BENFORD_MIN_SAMPLE,
} from '#shared/uyum/benford.ts';
import { RAW_ORDER, TAX_RISK_DISCLAIMERS, TAX_RISK_SOURCES } from '#shared/uyum/tax-risk/definitions.ts';
import { TAX_RISK_GUIDANCE } from '#shared/uyum/tax-risk/guidance.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import { runLinesInSteps } from '../../analiz/context/related-lines.ts';
import type { Db } from '../../db/connection.ts';
import { type AnalysisRunRow, getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { listTaxRiskResults, type TaxRiskResultRow } from '../../db/stores/uyum/run-results.ts';
import { newerPartnerNotes } from '../related-parties/list.ts';
import { currencyNotes, toUyumRun } from './run.ts';

/**
 * Folds the five stored levels into the four that the view counts. BILGI and VERI_YOK both become
 * 'hesaplanamadi', so the raw level is sent along for whoever must tell them apart.
 */
const LEVELS = {
  YUKSEK: 'yuksek',
  ORTA: 'orta',
  DUSUK: 'dusuk',
  BILGI: 'hesaplanamadi',
  VERI_YOK: 'hesaplanamadi',
} as const;

function itemOf({
  id,
  indicatorCode: code,
  message,
  detailJson,
}: TaxRiskResultRow): VergiRiskiView['items'][number] {
  // The stored detail may be absent or partial, so each text has a default and the name falls back
  // to the indicator's code. These defaults replace undefined only; a stored null would pass
  // through.
  const detail = parseWireJson<Partial<TaxRiskRecord>>(detailJson) ?? {};
  const {
    name = code,
    valueText = 'Hesaplanamadı',
    thresholdText = '',
    basis = '',
    recommendation = '',
  } = detail;
  // Without a stored figure the item carries a missing one with its reason, so value.sources can
  // still be read as the evidence below.
  const value =
    detail.figure ?? toFigureDto(missing('Göstergenin değeri çalıştırmayla birlikte saklanmamış.'));
  // A level that RAW_ORDER does not know becomes VERI_YOK. This keeps the lookup in LEVELS defined
  // and the later sort by index free of -1, which would put the item first.
  const rawLevel = RAW_ORDER.find((level) => level === detail.riskLevel) ?? 'VERI_YOK';
  const { steps = [], documents = [] } = TAX_RISK_GUIDANCE[code] ?? {};
  return {
    id,
    code,
    name,
    message,
    value,
    valueText,
    thresholdText,
    basis,
    recommendation,
    rawLevel,
    level: LEVELS[rawLevel],
    evidence: value.sources,
    treatmentSteps: [...steps],
    documents: [...documents],
  };
}

/** The indicators as the run stored them, the gravest first. */
export function storedTaxRisks(db: Db, runId: string): VergiRiskiView['items'] {
  const run = getAnalysisRun(db, runId);
  // Notes are keyed by indicator code. If the run is not found the map is empty and the items come
  // back without notes.
  const newer = new Map(Object.entries(run ? newerPartnerNotes(db, run) : {}));
  // The note is added after itemOf, since it changes both the figures and the message. Items of
  // equal level are ordered by name, which keeps the list stable between calls.
  return listTaxRiskResults(db, runId)
    .map(itemOf)
    .map((item) => {
      const note = newer.get(item.code);
      return note ? { ...settledFigures(item, note), message: `${item.message} ${note}` } : item;
    })
    .sort(
      (a, b) => RAW_ORDER.indexOf(a.rawLevel) - RAW_ORDER.indexOf(b.rawLevel) || compareText(a.name, b.name),
    );
}

export function buildVergiRiski(db: Db, run: AnalysisRunRow): VergiRiskiView {
  const items = storedTaxRisks(db, run.id);
  // Starts from zero for each level so that the view has all four keys even without items. Stored
  // levels YUKSEK, BILGI and VERI_YOK, for example, give yuksek 1 and hesaplanamadi 2.
  const counts = { yuksek: 0, orta: 0, dusuk: 0, hesaplanamadi: 0 };
  for (const { level } of items) counts[level]++;
  return {
    run: toUyumRun(db, run, 'vergi-riski'),
    items,
    counts,
    sources: [...TAX_RISK_SOURCES],
    disclaimers: [...currencyNotes(db, run), ...TAX_RISK_DISCLAIMERS],
  };
}

const ratioText = (value: Decimal) => decimalText(toRatio(value));

/**
 * Decimals have no place in the wire format, so the ones named here become text, while the
 * remaining fields pass through the rest spread unchanged. A new Decimal field in the analysis
 * result must therefore be converted here too. The limits and the smallest sample travel with the
 * result, so the reader sees what it was judged against.
 */
export const benfordDto = ({
  digits,
  mad,
  chiSquare,
  examples,
  figure,
  ...result
}: ReturnType<typeof analyzeBenford>) => ({
  ...result,
  conformityLabel: BENFORD_CONFORMITY_LABELS[result.conformity],
  minSample: BENFORD_MIN_SAMPLE.value,
  limits: { ...BENFORD_MAD_LIMITS.value, chiCritical: BENFORD_CHI_CRITICAL.value },
  digits: digits.map(({ observed, expected, deviation, z, ...row }) => ({
    ...row,
    observed: ratioText(observed),
    expected: ratioText(expected),
    deviation: ratioText(deviation),
    z: ratioText(z),
  })),
  mad: decimalText(mad),
  chiSquare: decimalText(chiSquare),
  examples: examples.map(({ digit, items }) => ({
    digit,
    items: items.map((item) => ({ ...item, amount: decimalText(item.amount) })),
  })),
  figure: toFigureDto(figure),
});

/**
 * The bare yields give the caller a place to pause between loading, sampling and analysing. The
 * view reports both the basis asked for and the one benfordInputs settled on, as these can differ
 * when the choice is automatic.
 */
export function* benfordInSteps(db: Db, run: AnalysisRunRow, requestedBasis: string): Steps<BenfordView> {
  const lines = yield* runLinesInSteps(db, run);
  yield;
  const { basis, values, note } = yield* benfordInputs(lines, requestedBasis);
  yield;
  return {
    run: toUyumRun(db, run, 'vergi-riski'),
    requestedBasis,
    basis,
    basisNote: note,
    ...benfordDto(analyzeBenford(values)),
  };
}
