// The month for which a staff list is read, and what its company's payrolls know.
import type { StaffRow } from '../../../../contracts/bordro/inputs.ts';
import { decimalToMinor } from '../../../../money/minor.ts';
import type { CompanyType } from '../../../../sirket/companies/company-types.ts';
import type { PayrollResult } from '../../results.ts';
import type { PaidBeforeOf } from '../person/paid-before.ts';

export type PayrollsOf = (rows: readonly StaffRow[]) => readonly (PayrollResult | null)[];

export interface PayrollMonth {
  /** "2026-01" */
  period: string;
  /** In days. */
  length: number;
  payrollsOf: PayrollsOf;
  /** A month's minimum wage; 0 where it isn't known. */
  least: { gross: number; net: number };
  /** What is deducted in it for each degree of disability. */
  disabilityMinor: readonly number[];
  companyType: CompanyType | null;
  paidBefore: PaidBeforeOf;
}

/** Whoever earns next to nothing is insured for the minimum wage. */
export function leastPayOf(payrollsOf: PayrollsOf): PayrollMonth['least'] {
  const payrollFor = (grossMinor: number) =>
    payrollsOf([
      {
        name: '',
        grossMinor,
        extraPaymentsMinor: null,
        carriedExtrasMinor: null,
        cumulativeBaseMinor: 0,
        days: null,
        treasuryDiscount: 'yok',
        disabilityDegree: 0,
        sgdp: false,
        applyMinimumWageExemption: true,
        exemptWork: 'yok',
      },
    ])[0];
  const base = payrollFor(1)?.pek.value;
  const gross = base ? decimalToMinor(base) : 0;
  const net = gross ? payrollFor(gross)?.net.value : null;
  return { gross, net: net ? decimalToMinor(net) : 0 };
}
