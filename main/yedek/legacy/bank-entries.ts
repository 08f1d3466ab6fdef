// The finance entries that belong to the bank records: offers, charges, suretyships and renewals.
import { z } from 'zod';
import type { GuaranteeStatus } from '#shared/banka/kayit/vocabulary.ts';
import { termMonthsField } from '#shared/contracts/banka/offers.ts';
import { isoDateSchema } from '#shared/contracts/fields.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { planSummary } from '../../banka/records/offers.ts';
import {
  bankCosts,
  bankProcesses,
  guaranteeReturns,
  offers,
  products,
  renewals,
} from '../../db/schema/index.ts';
import {
  bankIdOf,
  dateOrNone,
  entry,
  frequencyWord,
  joined,
  linkedId,
  lira,
  methodWord,
  percent,
  textOrNone,
  userIdOf,
  word,
} from './fields.ts';
import type { LegacyImporter } from './importer.ts';
import { idOfLegacyRecord, saveLegacyRecord } from './legacy-record.ts';

const PRODUCTS = ['products', products] as const;

/**
 * Only a record that was active keeps the status given here; any other legacy status archives it.
 * A released suretyship that is "active" stays "alindi", and with another status it becomes
 * "arsiv".
 */
const keptAs = <Status extends string>(legacyStatus: string, status: Status) =>
  legacyStatus === 'active' ? status : ('arsiv' as const);

/**
 * Amounts come in lira and the rate in percent: a rate of 42.5 is stored as 0.425, and the
 * interval "3" as "uc_aylik".
 */
const offerEntry = entry(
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

/**
 * Saves an offer together with a plan summary worked out from the very same values, so that the
 * two agree.
 */
const legacyOffers: LegacyImporter = {
  table: 'finance_entries',
  kind: 'offer',
  label: 'Kredi teklifi',
  importRow(row, run) {
    const { id, company, bankId, currency, title, note, status, data } = offerEntry.parse(row.payload);
    const offer = {
      companyId: run.companyIdOf(company),
      bankId: bankIdOf(run, bankId),
      currency,
      amountMinor: data.amount,
      termMonths: data.months,
      nominalRate: data.annualRate,
      frequency: data.interval,
      principalMethod: data.method,
      upfrontFeeMinor: data.fee,
      taxRate: data.taxRate,
      collateralRequirement: data.collateral,
      note: joined([title, note]),
      status: keptAs(status, 'aktif'),
    };
    // The date comes from the run and not from the clock, so every offer of one import is reckoned
    // from the same moment.
    const planJson = planSummary({ nowDate: new Date(run.repo.now) }, offer);
    return saveLegacyRecord(offers, idOfLegacyRecord('offers', id), { ...offer, planJson }, run);
  },
};

/**
 * Categories outside this table are not refused; they become "diger".
 */
const COST_TYPES: Readonly<Record<string, string>> = { commission: 'komisyon', interest: 'faiz' };

const chargeEntry = entry(
  z.object({ category: z.string(), agreed: lira, actual: lira, reference: textOrNone, recordId: textOrNone }),
);

const legacyCharges: LegacyImporter = {
  table: 'finance_entries',
  kind: 'charge',
  label: 'Banka maliyeti',
  importRow(row, run) {
    const { id, company, bankId, currency, date, title, note, status, data } = chargeEntry.parse(row.payload);
    const companyId = run.companyIdOf(company);
    // The year is read off the front of the date: parsing stops at the first hyphen, so
    // "2026-06-30" gives 2026. The link to a product is optional here, and a charge whose loan
    // isn't found is still imported.
    const cost = {
      companyId,
      bankId: bankIdOf(run, bankId),
      costDate: date,
      year: Number.parseInt(date, 10),
      costType: COST_TYPES[data.category] ?? 'diger',
      agreedMinor: data.agreed,
      chargedMinor: data.actual,
      currency,
      statementRef: data.reference,
      linkedProductId: linkedId(run, PRODUCTS, data.recordId, companyId),
      note: joined([title, note]),
      status: keptAs(status, 'aktif'),
    };
    return saveLegacyRecord(bankCosts, idOfLegacyRecord('bank_costs', id), cost, run);
  },
};

/**
 * A suretyship without a guarantor's name is refused, and a name of spaces alone counts as none.
 * The expiry may be missing.
 */
const guaranteeEntry = entry(
  z.object({
    recordId: textOrNone,
    guarantor: z.string().trim().min(1),
    beneficiary: textOrNone,
    amount: lira,
    expiry: dateOrNone,
    release: word<GuaranteeStatus>({ pending: 'iade_bekliyor', released: 'alindi' }),
  }),
);

const legacyGuarantees: LegacyImporter = {
  table: 'finance_entries',
  kind: 'guarantee',
  label: 'Kefalet',
  importRow(row, run) {
    const { id, company, currency, note, status, data } = guaranteeEntry.parse(row.payload);
    const companyId = run.companyIdOf(company);
    const productId = linkedId(run, PRODUCTS, data.recordId, companyId);
    // Unlike a charge, a suretyship can't stand without its loan. The row fails here before
    // anything is written, so the products must have been imported earlier.
    if (!productId) throw new ZvError('DOGRULAMA', 'Kefaletin kredisi aktarılmadığı için aktarılamadı.');
    const guarantee = {
      companyId,
      productId,
      guarantor: data.guarantor,
      beneficiary: data.beneficiary,
      amountMinor: data.amount,
      currency,
      reviewDate: data.expiry,
      note,
      status: keptAs(status, data.release),
    };
    return saveLegacyRecord(guaranteeReturns, idOfLegacyRecord('guarantee_returns', id), guarantee, run);
  },
};

/**
 * The due date is required, because a renewal is kept by it; the product, the process and the
 * owner may each be missing.
 */
const renewalEntry = entry(
  z.object({
    recordId: textOrNone,
    processId: textOrNone,
    owner: textOrNone,
    due: isoDateSchema,
    done: z.boolean(),
  }),
);

const legacyRenewals: LegacyImporter = {
  table: 'finance_entries',
  kind: 'renewal',
  label: 'Yenileme kaydı',
  importRow(row, run) {
    const { id, company, bankId, title, note, status, data } = renewalEntry.parse(row.payload);
    const companyId = run.companyIdOf(company);
    const sourceId = linkedId(run, PRODUCTS, data.recordId, companyId);
    // The bank is looked up only when the row names one. The source table is filled only along
    // with the source id, so a renewal without a known product points nowhere. The "done" flag
    // decides between "tamamlandi" and "bekliyor", unless the legacy status archives the record.
    const renewal = {
      companyId,
      title,
      bankId: bankId ? bankIdOf(run, bankId) : null,
      ownerUserId: userIdOf(run, data.owner),
      renewalDate: data.due,
      processId: linkedId(run, ['bank_processes', bankProcesses], data.processId, companyId),
      sourceTable: sourceId && 'products',
      sourceId,
      note,
      status: keptAs(status, data.done ? 'tamamlandi' : 'bekliyor'),
    };
    return saveLegacyRecord(renewals, idOfLegacyRecord('renewals', id), renewal, run);
  },
};

/**
 * Charges, suretyships and renewals look for products, and renewals also for bank processes, so
 * both have to be imported before these.
 */
export const legacyBankEntries = [legacyOffers, legacyCharges, legacyGuarantees, legacyRenewals];
