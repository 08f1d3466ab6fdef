// The records from which a saved calculation was filled, as they stand today.
import { type HesapRequest, hesapRequestSchema } from '#shared/karar/hesap/inputs.ts';
import { toHesapSonuc } from '#shared/karar/hesap/output.ts';
import type { HesapSonuc } from '#shared/karar/hesap/result.ts';
import { runHesap } from '#shared/karar/hesap/run.ts';
import { type Basis, outdatedBy, settledFigures, storedBasis } from '#shared/money/settled.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { figureText } from '#shared/text/unit-text.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { cheques, offers } from '../../db/schema/index.ts';
import type { CalculationRow } from '../../db/stores/karar/calculations.ts';
import { fxRatesTrace } from '../../db/stores/kur/fx-rates.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import { fxRatesFor, ledgerParameters, rateWindows } from './compute.ts';

/** What became of a cheque in the usual way leaves the decision about it as history. */
const USUAL_ENDS: readonly string[] = ['portfoy', 'tahsil_edildi', 'ciro_edildi', 'odendi'];

function chequeBasis(db: Db, companyId: string, id: string): Basis {
  const cheque = findById({ db }, cheques, id);
  if (cheque?.companyId !== companyId || !USUAL_ENDS.includes(cheque.status)) return {};
  const { chequeNo, amountMinor, currency, dueDate } = cheque;
  return {
    [`${chequeNo} numaralı çek`]: `${formatMoneyMinor(amountMinor, currency)}, vadesi ${formatDateTR(dueDate)}`,
  };
}

function offerBasis(db: Db, companyId: string, id: string, name: string): Basis {
  const offer = findById({ db }, offers, id);
  if (offer?.companyId !== companyId || offer.status !== 'aktif') return {};
  const { amountMinor, currency, termMonths, nominalRate, upfrontFeeMinor, taxRate } = offer;
  const terms = [
    formatMoneyMinor(amountMinor, currency),
    `${termMonths} ay`,
    `faiz ${formatPercent(nominalRate, 2)}`,
    `vergi ${formatPercent(taxRate, 2)}`,
    `masraf ${formatMoneyMinor(upfrontFeeMinor, currency)}`,
  ];
  return { [`${name} teklifi`]: terms.join(' · ') };
}

/** Nothing of one that belongs to no company: everybody may read it. */
export function basisOfRequest(db: Db, companyId: string | null, { kind, input }: HesapRequest): Basis {
  if (!companyId) return {};
  if (kind === 'iskonto') return input.sourceId ? chequeBasis(db, companyId, input.sourceId) : {};
  if (kind !== 'kredi_karsilastirma') return {};
  const taken = (input.offers ?? []).map(({ sourceId, label }, index) =>
    sourceId ? offerBasis(db, companyId, sourceId, `${index + 1}. ${label ?? ''}`.trim()) : {},
  );
  return Object.assign({}, ...taken);
}

const basisOfFigures = ({ figures }: Pick<HesapSonuc, 'figures'>): Basis =>
  Object.fromEntries(figures.map(({ label, figure }) => [label, figureText(figure) ?? 'hesaplanamıyor']));

/**
 * What the same input gives today, on its own day, where a legal value or an exchange rate that it asked for was corrected
 * or entered since.
 */
function byTodaysValues(
  db: Db,
  { createdAt }: CalculationRow,
  { asOf, parameters, missingParameters }: HesapSonuc,
  request: HesapRequest,
): Basis | null {
  const codes = [...parameters.map(({ code }) => code), ...missingParameters];
  const isTouched =
    (codes.length > 0 &&
      listLegalParameterVersions(db, { codes }).some(({ updatedAt }) => updatedAt > createdAt)) ||
    rateWindows(request).some(({ to }) => (fxRatesTrace(db, to)?.fetchedAt ?? '') > createdAt);
  return isTouched
    ? basisOfFigures(
        toHesapSonuc(
          runHesap(request, {
            asOf,
            parameters: ledgerParameters({ db }),
            fxRates: fxRatesFor({ db }, request),
          }),
        ),
      )
    : null;
}

/** Why a saved result no longer holds. */
export function outdatedResult(db: Db, row: CalculationRow, result: HesapSonuc | null): string | null {
  const request = hesapRequestSchema.safeParse({ kind: row.kind, input: parseJson(row.inputJson) }).data;
  if (!result || !request) return null;
  const changed = (then: Basis, today: Basis) =>
    outdatedBy(`"${row.title}" hesabı`, then, today, 'Hesabı açıp güncel değerlerle yeniden kaydedin.');
  const today = byTodaysValues(db, row, result, request);
  return (
    changed(storedBasis(row) ?? {}, basisOfRequest(db, row.companyId, request)) ??
    (today && changed(basisOfFigures(result), today))
  );
}

/** A saved result, marked where a cheque, an offer, a legal value or an exchange rate behind it was corrected or is gone. */
export function settledResult(db: Db, row: CalculationRow, result: HesapSonuc | null): HesapSonuc | null {
  const outdated = outdatedResult(db, row, result);
  return result && outdated
    ? { ...settledFigures(result, outdated), warnings: [outdated, ...result.warnings] }
    : result;
}
