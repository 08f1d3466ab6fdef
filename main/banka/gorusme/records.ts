// The company's products and collaterals as a bank is shown them: with what is owed and guarded on the day.

import { heldCollaterals } from '#shared/banka/kayit/spans.ts';
import { COLLATERAL_TYPE_LABELS, labelOf } from '#shared/banka/kayit/vocabulary.ts';
import { owedRisk, productRiskTotals } from '#shared/banka/risk/current-risk.ts';
import type { BankFile } from '#shared/contracts/banka/gorusme.ts';
import { sumItems } from '#shared/money/bucket.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { type Figure, missing, partial } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { compareText } from '#shared/text/folding.ts';
import { type FigureDto, toCappedFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { listCollaterals } from '../../db/stores/banka/collaterals.ts';
import { listProducts } from '../../db/stores/banka/products.ts';
import { loadLabeler, paymentsWithoutPlan, riskProductOf } from '../risk/risk-data.ts';

/**
 * Turns the source attached to each row into one total, with three outcomes: no rows go to
 * sumItems as an empty list, rows that all lack an amount become a missing figure, and a mix is
 * summed with the gaps named.
 */
function recordedTotal(label: string, rows: readonly { source: SourceRef }[]): FigureDto {
  const sources = rows.map(({ source }) => source);
  // The length test matters because every() is true for an empty list, which would otherwise be
  // reported as missing with no record to name.
  if (sources.length && sources.every(({ amount }) => !amount)) {
    const names = sources.map((source) => source.label);
    return toCappedFigureDto(
      missing(`${label}: tutarı girilmiş kayıt yok; bilgi bekleniyor.`, sources, names, 'para'),
    );
  }
  // A row without an amount adds zero but passes its label as unknown, so for 100 and an unentered
  // amount the sum is 100 and the second record is still named.
  return toCappedFigureDto(
    sumItems(
      sources.map((source) => ({
        amount: source.amount ?? ZERO,
        sources: [source],
        unknown: source.amount ? undefined : source.label,
      })),
    ),
  );
}

/** Products whose kind of risk nobody has entered are in the total alone. */
const withoutSome = (sum: Figure, untold: Figure): Figure =>
  sum.value && !untold.value?.isZero()
    ? partial(
        sum.value,
        sum.sources,
        [...(sum.missing ?? []), ...untold.sources.map(({ label }) => `${label} risk türü`)],
        'para',
      )
    : sum;

/**
 * Amounts in different currencies are never added together: each group holds one currency, keeps
 * its rows in their incoming order, and the groups are sorted by currency code.
 */
const perCurrency = <Row extends { currency: string }>(rows: readonly Row[]) =>
  [...Map.groupBy(rows, (row) => row.currency)].sort(([a], [b]) => compareText(a, b));

/**
 * Reads the records once and derives both the rows and the totals from them, so the two can't
 * disagree about which records count.
 */
export function recordTables(
  db: Db,
  companyId: string,
  asOf: string,
): Pick<BankFile, 'products' | 'productTotals' | 'collaterals' | 'collateralTotals'> {
  const active = { companyIds: [companyId], statuses: ['aktif'] } as const;
  const labeler = loadLabeler(db);
  const rows = listProducts(db, active);
  const productOf = riskProductOf(db, rows);
  const products = rows.map(productOf);
  const payments = paymentsWithoutPlan(db, rows);
  // A product without such payments has no entry here, so owedRisk receives undefined for it.
  const paymentsOf = Map.groupBy(payments, ({ productId }) => productId);
  const collaterals = heldCollaterals(listCollaterals(db, active), asOf).map((row) => {
    const typeLabel = labelOf(COLLATERAL_TYPE_LABELS, row.collateralType);
    // The typed bank name is used only when no bank is linked; a linked bank, or an empty typed
    // name, goes through the labeler.
    const bankName = (!row.bankId && row.bankNameText) || labeler.bank(row.bankId);
    // The source is what recordedTotal adds up later, so its amount must come from the same row as
    // the one shown.
    return {
      ...row,
      bankName,
      typeLabel,
      source: src('kayit', row.id, `Teminat · ${typeLabel}`, {
        table: 'collaterals',
        amount: fromMinor(row.amountMinor),
        doubt: row.doubt,
      }),
    };
  });
  // Rows and totals both use owedRisk with the same day and payments; a different rule in one
  // would make the table and its totals differ.
  return {
    products: rows.map((row) => ({
      ...row,
      bankName: labeler.bank(row.bankId),
      currentRisk: toCappedFigureDto(owedRisk(productOf(row), asOf, paymentsOf.get(row.id), labeler)),
    })),
    productTotals: productRiskTotals(products, asOf, { labeler, payments, riskOf: owedRisk }).map(
      ({ currency, nakit, gayrinakdi, belirtilmedi, total }) => ({
        currency,
        cash: toCappedFigureDto(withoutSome(nakit, belirtilmedi)),
        noncash: toCappedFigureDto(withoutSome(gayrinakdi, belirtilmedi)),
        total: toCappedFigureDto(total),
      }),
    ),
    collaterals,
    collateralTotals: perCurrency(collaterals).map(([currency, own]) => ({
      currency,
      total: recordedTotal('Teminat toplamı', own),
    })),
  };
}
