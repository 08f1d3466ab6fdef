/*
 * Reads the kind of company out of its title. The title is folded first, so the patterns are
 * written in plain lower-case letters; null or a title without a match gives undefined.
 */
import { foldChars } from '../../text/folding.ts';
import type { CompanyType } from './company-types.ts';

/**
 * The first match wins: a title with both "holding" and "ltd" is LTD.
 */
const TYPE_IN_TITLE: readonly [RegExp, CompanyType][] = [
  [/\b(ltd|limited)\b/, 'LTD'],
  [/\banonim\b|\ba\. ?s\b|\bas\.?$|\bholding\b/, 'AS'],
  [/\bkoop/, 'KOOP'],
  [/\bkoll?ektif/, 'KOLLEKTIF'],
  [/\bkomandit/, 'KOMANDIT'],
  [/\badi ortakli/, 'ADI_ORTAKLIK'],
  [/\bderne[gk]/, 'DERNEK'],
  [/\bvak(fi|if)\b/, 'VAKIF'],
];

/** What kind of company a title names; none of a person. */
export const typeInTitle = (unvan: string | null): CompanyType | undefined =>
  TYPE_IN_TITLE.find(([pattern]) => pattern.test(foldChars(unvan ?? '')))?.[1];
