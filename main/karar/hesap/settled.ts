// The records from which a saved calculation was filled, as they stand today.
import { type HesapRequest, hesapRequestSchema } from '#shared/karar/hesap/inputs.ts';
import type { HesapSonuc } from '#shared/karar/hesap/result.ts';
import { type Basis, outdatedBy, settledFigures, storedBasis } from '#shared/money/settled.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { cheques, offers } from '../../db/schema/index.ts';
import type { CalculationRow } from '../../db/stores/karar/calculations.ts';

function chequeBasis(db: Db, companyId: string, id: string): Basis {
  const cheque = findById({ db }, cheques, id);
  if (cheque?.companyId !== companyId || cheque.status !== 'portfoy') return {};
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

/** A saved result, marked where a cheque or an offer behind it was corrected or is gone. */
export function settledResult(db: Db, row: CalculationRow, result: HesapSonuc | null): HesapSonuc | null {
  const then = storedBasis(row);
  if (!result || !then || !Object.keys(then).length) return result;
  const request = hesapRequestSchema.safeParse({ kind: row.kind, input: parseJson(row.inputJson) }).data;
  const outdated =
    request &&
    outdatedBy(
      `"${row.title}" hesabı`,
      then,
      basisOfRequest(db, row.companyId, request),
      'Hesabı açıp güncel değerlerle yeniden kaydedin.',
    );
  return outdated
    ? { ...settledFigures(result, outdated), warnings: [outdated, ...result.warnings] }
    : result;
}
