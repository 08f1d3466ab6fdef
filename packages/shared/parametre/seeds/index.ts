/*
 * Joins the seed lists of all subjects into one package and derives from it the parameter set that
 * calculators read. Both are built once, when the module loads, and carry the same
 * BUILT_IN_VERSION. The derived set keeps the order of the package, so the versions of a code stay
 * oldest first, and every item gets a status according to how well its source is established. A
 * new subject list reaches the calculators only after it is spread into parametreler.
 */
import { deriveVerification } from '../verification.ts';
import type { ParameterSet } from '../versions.ts';
import { AUDIT_SEEDS } from './audit.ts';
import { COMPANY_LAW_SEEDS } from './finance/company-law.ts';
import { DEFERRAL_SEEDS } from './finance/deferral.ts';
import { INDEX_SEEDS } from './finance/indices.ts';
import { INTEREST_SEEDS } from './finance/interest.ts';
import { LOAN_TAX_SEEDS } from './finance/loan-taxes.ts';
import { INVESTMENT_SEEDS } from './incentives/investment.ts';
import { RESEARCH_SEEDS } from './incentives/research.ts';
import { PAYROLL_SEEDS } from './payroll.ts';
import type { SeedItem } from './series.ts';
import { CERTIFICATION_SEEDS } from './taxes/certification.ts';
import { CORPORATE_TAX_SEEDS } from './taxes/corporate-tax.ts';
import { INCOME_TAX_SEEDS } from './taxes/income-tax.ts';
import { MOTOR_VEHICLE_TAX_SEEDS } from './taxes/motor-vehicle-tax.ts';
import { PASSENGER_CAR_SEEDS } from './taxes/passenger-cars.ts';
import { STAMP_DUTY_SEEDS } from './taxes/stamp-duty.ts';
import { TAX_PROCEDURE_SEEDS } from './taxes/tax-procedure.ts';
import { VAT_SEEDS } from './taxes/vat.ts';
import { WITHHOLDING_SEEDS } from './taxes/withholding.ts';
import { BUILT_IN_VERSION } from './version.ts';

/** The legal values that the program carries. */
export const SEED_PARAMETERS: { paketSurumu: string; parametreler: readonly SeedItem[] } = {
  paketSurumu: BUILT_IN_VERSION,
  parametreler: [
    ...COMPANY_LAW_SEEDS,
    ...DEFERRAL_SEEDS,
    ...INDEX_SEEDS,
    ...INTEREST_SEEDS,
    ...LOAN_TAX_SEEDS,
    ...INVESTMENT_SEEDS,
    ...RESEARCH_SEEDS,
    ...PAYROLL_SEEDS,
    ...CERTIFICATION_SEEDS,
    ...CORPORATE_TAX_SEEDS,
    ...INCOME_TAX_SEEDS,
    ...MOTOR_VEHICLE_TAX_SEEDS,
    ...PASSENGER_CAR_SEEDS,
    ...STAMP_DUTY_SEEDS,
    ...TAX_PROCEDURE_SEEDS,
    ...VAT_SEEDS,
    ...WITHHOLDING_SEEDS,
    ...AUDIT_SEEDS,
  ],
};

/** Mends the end, basis or source of a built-in version that nobody has approved; never its value. */
export interface SeedCorrection {
  code: string;
  /**
   * Together with the code this picks out one version, since versions of a code do not overlap and
   * so cannot share a first day.
   */
  validFrom: string;
  /** What the stored version must still hold for the correction to apply. */
  eski: Partial<Pick<SeedItem, 'value' | 'validTo' | 'basis' | 'officialSource'>>;
  gerekce: string;
}

export const SEED_DUZELTMELERI: readonly SeedCorrection[] = [];

/** The built-in values as calculators read them, for as long as the ledger holds none. */
export const DEFAULT_LEGAL_PARAMETERS: ParameterSet = SEED_PARAMETERS.parametreler.map((item) => {
  // Value type, unit, category and document details are dropped here; the parameter set holds only
  // what is copied below, plus the package version and the status.
  const { code, name, value, validFrom, validTo, basis, officialSource } = item;
  const version = {
    code,
    name,
    value,
    validFrom,
    validTo,
    basis,
    officialSource,
    packageVersion: BUILT_IN_VERSION,
  };
  // The check gets the whole item, not the shortened version. An item that is not "kaynakli" stays
  // in the set with its value and is only marked as still to be verified.
  return deriveVerification(item) === 'kaynakli'
    ? { ...version, status: 'ONAYLI', state: 'yerlesik' }
    : { ...version, status: 'DOGRULANMALI', state: 'dogrulanmali' };
});
