/*
 * Reads the monthly spending sums, the companies' activity codes and the legal parameters up front
 * and returns a function that computes a manufacturer's extra contribution from them. The function
 * can thus be asked for many certificates and days without reading those sums and codes again.
 * Pack.ts asks it for the day of the records, and past-years.ts for the ends of single fiscal
 * years.
 */
import { D, type Decimal } from '#shared/money/decimal.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { isManufacturer } from '#shared/sirket/companies/nace.ts';
import { type ManufacturingExtra, manufacturingExtra } from '#shared/tesvik/yatirim/belge/manufacturing.ts';
import type { CertificateLife } from '#shared/vergi/tesvik/certificate-life.ts';
import type { Db } from '../../../db/connection.ts';
import { listCompanies } from '../../../db/stores/sirket/companies.ts';
import type { IncentiveCertificateRow } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import { sumTaxBasisByMonth } from '../../../db/stores/tesvik/yatirim/spendings.ts';
import { legalParameterSet } from '../../../parametre/parameter-set.ts';
import { countedDaysOf } from '../lives.ts';

/** Gives what each certificate's outlays up to a day earn beside its own rate. */
export function extraReader(
  db: Db,
  certificates: readonly IncentiveCertificateRow[],
  lives: ReadonlyMap<string, CertificateLife>,
): (certificate: IncentiveCertificateRow, day: string) => ManufacturingExtra | null {
  const ids = certificates.map(({ id }) => id);
  const outlays = Map.groupBy(
    sumTaxBasisByMonth(db, ids, countedDaysOf(lives)).map(({ certificateId, month, amountMinor }) => ({
      certificateId,
      month,
      amount: fromMinor(amountMinor),
    })),
    ({ certificateId }) => certificateId,
  );
  const companyIds = [...new Set(certificates.map(({ companyId }) => companyId))];
  // Archived companies are included so that their certificates still find the activity code on
  // which the manufacturer check rests.
  const codes = new Map(
    listCompanies(db, { companyIds, includeArchived: true }).map(({ id, naceCode }) => [id, naceCode]),
  );
  const { set } = legalParameterSet(db);
  // Handed on as a function because the parameter codes and days are chosen by manufacturingExtra,
  // not here.
  const valueOn = (code: string, day: string): Decimal | null =>
    parameterDecimal(resolveParameter(set, code, day));
  // The day is cut to the length of the month before they are compared: for 2026-03-11 a month
  // written 2026-03 counts whole. The filter makes a new array, so sorting it leaves the shared
  // groups as they were. A certificate without outlays passes an empty list.
  return ({ id, companyId, investmentMinor, contributionRate }, day) =>
    manufacturingExtra(
      (outlays.get(id) ?? [])
        .filter(({ month }) => month <= day.slice(0, month.length))
        .sort((a, b) => a.month.localeCompare(b.month)),
      { investment: fromMinor(investmentMinor), contributionRate: D(contributionRate) },
      isManufacturer(codes.get(companyId)),
      valueOn,
    );
}
