/*
 * Turns the declarations of a file into the flat set of facts by which criteria are judged. A code
 * or day missing from the file is filled from the arguments, the NACE facts are derived from the
 * code, and the extra facts stored as JSON text are laid over the result.
 */
import { naceDivisionOf } from '../../sirket/companies/nace.ts';
import { naceSectionOf } from '../../sirket/companies/nace-rev2.ts';
import { parseJson } from '../../wire/parse-json.ts';
import type { Facts } from '../destek/program/criterion-evaluators.ts';
import type { KosFact } from './codes.ts';

/** The facts that a file has beyond its own fields; an unreadable text has none. */
export function extraFactsOf(text: string | null): Record<string, boolean> {
  const stored = text === null ? null : parseJson(text);
  // An array and null are both of type 'object', so each needs its own check.
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {};
  // A value other than true or false is dropped: {"a":1,"b":true} leaves just b.
  return Object.fromEntries(Object.entries(stored).filter(([, value]) => typeof value === 'boolean'));
}

export type DeclaringFile = Readonly<Record<KosFact, boolean | null>> & {
  foundedOn: string | null;
  appliedOn: string | null;
  kobiClass: string | null;
  naceCode: string | null;
  naceVerified: boolean | null;
  /**
   * Decimal text such as '12.5'. Null must be kept apart, since Number(null) would declare a share
   * of 0.
   */
  partnershipPercent: string | null;
  trainingLevel: string | null;
  jurorScore: number | null;
  extraFacts: string | null;
};

/** What the file declares, by the names under which a programme's criteria ask for it. */
export function kosFacts(file: DeclaringFile, companyNace: string | null, today: string): Facts {
  const naceCode = file.naceCode ?? companyNace;
  const naceDivision = naceCode && naceDivisionOf(naceCode);
  const naceSection = naceDivision ? naceSectionOf(naceDivision) : null;
  // The file's flag also vouches for the company's code when the file has none of its own.
  const naceVerified = file.naceVerified === true && naceSection !== null;
  // An unverified code leaves naceCDegil null, which is unknown rather than no. The extra facts
  // must come last: a stored fastGrowth of true replaces a false in the field.
  return {
    foundedOn: file.foundedOn,
    appliedOn: file.appliedOn ?? today,
    kobiClass: file.kobiClass,
    naceCode,
    naceDivision,
    naceSection,
    naceVerified,
    naceCDegil: naceVerified ? naceSection !== 'C' : null,
    partnershipPercent: file.partnershipPercent === null ? null : Number(file.partnershipPercent),
    trainingLevel: file.trainingLevel,
    entrepreneurWomanOrYoung: file.entrepreneurWomanOrYoung,
    teknogirisimRozeti: file.technoBadge,
    fastGrowth: file.fastGrowth,
    equityPositive: file.equityPositive,
    profitAnyPositive: file.profitAnyPositive,
    kosgebRecordActive: file.kosgebRecordActive,
    industryRegistry: file.industryRegistry,
    assessmentReportDone: file.assessmentReportDone,
    jurorScore: file.jurorScore,
    ...extraFactsOf(file.extraFacts),
  };
}
