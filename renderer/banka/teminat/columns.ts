/*
 * Defines the table columns for collaterals and for insurance policies. Each set has a builder of
 * its own, bound to the row's currency, and marks a passed end date as late only while the record
 * is active.
 */
import { columnsOf, hasPassed } from '#kit/table/columns-of.tsx';
import { COLLATERAL_TYPE_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import type { Collateral, Insurance } from '#shared/contracts/banka/collaterals.ts';

const collateral = columnsOf<Collateral>((row) => row.currency);

/**
 * The counterparty and the property share one column. The description shows only if the
 * counterparty is null or undefined; with both filled in, the counterparty wins.
 */
export const COLLATERAL_COLUMNS = [
  collateral.text('Tür', (row) => COLLATERAL_TYPE_LABELS[row.collateralType]),
  collateral.text('Belge no', (row) => row.documentNo),
  collateral.text('Muhatap / gayrimenkul', (row) => row.counterparty ?? row.propertyDesc),
  collateral.money('Teminat tutarı', (row) => row.amountMinor),
  collateral.money('Ekspertiz değeri', (row) => row.appraisalMinor, { givesWay: true }),
  collateral.date('Alış tarihi', (row) => row.startDate, { givesWay: true }),
  collateral.date('Vade', (row) => row.maturityDate, {
    // A collateral that is no longer active may well have an old maturity, which needs no
    // attention.
    late: (row) => row.status === 'aktif' && hasPassed(row.maturityDate),
  }),
  collateral.currency(),
];

const insurance = columnsOf<Insurance>((row) => row.currency);

/**
 * The insured sum and the premium are separate money columns in the currency of the same policy.
 */
export const INSURANCE_COLUMNS = [
  insurance.text('Sigorta şirketi', (row) => row.insurer),
  insurance.text('Poliçe no', (row) => row.policyNo),
  insurance.money('Sigorta bedeli', (row) => row.insuredMinor),
  insurance.money('Prim', (row) => row.premiumMinor),
  insurance.date('Başlangıç', (row) => row.startDate, { givesWay: true }),
  insurance.date('Bitiş', (row) => row.endDate, {
    // The same rule as for collaterals, applied to the end of the cover.
    late: (row) => row.status === 'aktif' && hasPassed(row.endDate),
  }),
  insurance.currency(),
];
