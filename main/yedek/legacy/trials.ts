// The former program kept only a trial's terms; its result is calculated when the trial is loaded.

import { z } from 'zod';
import { termMonthsField } from '#shared/contracts/banka/offers.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type {
  CreditTrialInput,
  EarlySettlementInput,
  SaleFinancingInput,
} from '#shared/karar/deneme/inputs.ts';
import { D, HUNDRED } from '#shared/money/decimal.ts';
import { basisJson } from '#shared/money/settled.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { decisionTrials, products } from '../../db/schema/index.ts';
import {
  dateOrNone,
  entry,
  frequencyWord,
  linkedId,
  lira,
  methodWord,
  percent,
  textOrNone,
} from './fields.ts';
import type { LegacyImporter } from './importer.ts';
import { idOfLegacyRecord, saveLegacyRecord } from './legacy-record.ts';

/**
 * Credits, settlements and sales all get their new id here, from the target table's name and the
 * legacy id; the entry's kind isn't passed along.
 */
const trialId = (legacyId: string) => idOfLegacyRecord('decision_trials', legacyId);

/**
 * Gives the part of a row that all three kinds share. The stored result is only a placeholder with
 * the currency and a note to load and calculate the trial. Any status other than `active` ends up
 * archived. Each importer spreads this first, so a key it sets afterwards would win.
 */
const common = ({ currency, note, status }: { currency: string; note: string | null; status: string }) => ({
  note,
  resultJson: canonicalJson({
    currency,
    notes: ['Eski kayıttan aktarıldı; sonuç için denemeyi yükleyip hesaplayın.'],
  }),
  basisJson: basisJson({}),
  status: status === 'active' ? ('aktif' as const) : ('arsiv' as const),
});

const settlementEntry = entry(
  z.object({ recordId: textOrNone, quote: lira, fee: lira, validUntil: dateOrNone }),
);

const settlements: LegacyImporter = {
  table: 'finance_entries',
  kind: 'settlement',
  label: 'Erken kapama denemesi',
  importRow(row, run) {
    const legacy = settlementEntry.parse(row.payload);
    const { recordId, quote, fee, validUntil } = legacy.data;
    const companyId = run.companyIdOf(legacy.company);
    // The company comes first because the link is looked up for that company.
    const productId = linkedId(run, ['products', products], recordId, companyId);
    // A settlement needs its credit, so an entry without one throws before anything is saved for
    // it.
    if (!productId)
      throw new ZvError(
        'DOGRULAMA',
        'Erken kapama denemesinin bağlı kredisi aktarılmadığı için aktarılamadı.',
      );
    // The product and the validity date go both into the inputs and into columns of the row; a
    // change to one place must reach the other.
    const inputs: EarlySettlementInput = { productId, quoteMinor: quote, feeMinor: fee, validUntil };
    // `||` rather than `??`, so that a title of nothing but spaces also gets the fallback.
    const title = legacy.title.trim() || 'Erken kapama (eski kayıt)';
    return saveLegacyRecord(
      decisionTrials,
      trialId(legacy.id),
      {
        ...common(legacy),
        companyId,
        tool: 'erken_kapama',
        title,
        productId,
        validUntil,
        inputsJson: canonicalJson(inputs),
      },
      run,
    );
  },
};

/**
 * `basis` is coerced, so both "365" and 365 are accepted. The rate stays a plain number here and
 * is converted in `importRow`.
 */
const saleEntry = entry(
  z.object({
    amount: lira,
    cost: lira,
    annualRate: z.number(),
    days: z.int(),
    basis: z.coerce.number(),
    fee: lira,
  }),
);

const sales: LegacyImporter = {
  table: 'finance_entries',
  kind: 'sale',
  label: 'Satış finansman denemesi',
  importRow(row, run) {
    const legacy = saleEntry.parse(row.payload);
    const { amount, cost, annualRate, days, basis, fee } = legacy.data;
    // The rate goes from a percentage to a fraction written with six decimals: 42.5 becomes
    // "0.425000". A basis of 365 is kept, and every other number becomes 360.
    const inputs: SaleFinancingInput = {
      currency: legacy.currency,
      saleAmountMinor: amount,
      costMinor: cost,
      annualRate: D(annualRate).div(HUNDRED).toFixed(6),
      days,
      dayBasis: basis === 365 ? 365 : 360,
      extraFeeMinor: fee,
    };
    const title = legacy.title.trim() || 'Satış finansman (eski kayıt)';
    return saveLegacyRecord(
      decisionTrials,
      trialId(legacy.id),
      {
        ...common(legacy),
        companyId: run.companyIdOf(legacy.company),
        tool: 'satis_finansman',
        title,
        inputsJson: canonicalJson(inputs),
      },
      run,
    );
  },
};

/**
 * The rates, frequency and method leave the schema in the form in which they are stored, so
 * `importRow` hands them on unchanged.
 */
const scenarioEntry = entry(
  z.object({
    amount: lira,
    annualRate: percent,
    months: termMonthsField,
    interval: frequencyWord,
    method: methodWord,
    fee: lira,
    taxRate: percent,
    collateral: textOrNone,
  }),
);

const credits: LegacyImporter = {
  table: 'finance_entries',
  kind: 'scenario',
  label: 'Kredi denemesi',
  importRow(row, run) {
    const legacy = scenarioEntry.parse(row.payload);
    const { amount, annualRate, months, interval, method, fee, taxRate, collateral } = legacy.data;
    // The start date is the date of the entry itself, since the scenario's own data has none.
    const inputs: CreditTrialInput = {
      currency: legacy.currency,
      amountMinor: amount,
      startDate: legacy.date,
      annualRate,
      termMonths: months,
      frequency: interval,
      principalMethod: method,
      upfrontFeeMinor: fee,
      taxRate,
      collateralRequirement: collateral,
    };
    return saveLegacyRecord(
      decisionTrials,
      trialId(legacy.id),
      {
        ...common(legacy),
        companyId: run.companyIdOf(legacy.company),
        tool: 'kredi_denemesi',
        title: legacy.title.trim() || 'Kredi denemesi (eski kayıt)',
        inputsJson: canonicalJson(inputs),
      },
      run,
    );
  },
};

/**
 * All three read the same legacy table and are told apart by `kind`, so a further sort of trial
 * needs a kind of its own.
 */
export const legacyTrials: readonly LegacyImporter[] = [credits, settlements, sales];
