// What calculations and checks may take from a programme version: each with the word whether its source is verified.

import { splitCodes } from '#shared/tesvik/destek/catalogue.ts';
import type { CriterionRule } from '#shared/tesvik/destek/program/criteria.ts';
import { versionCalculable } from '#shared/tesvik/destek/program/sources.ts';
import type { VerificationState } from '#shared/tesvik/destek/support-records.ts';
import type { Db } from '../../../db/connection.ts';
import {
  type DestekProgramTermRow,
  type DestekProgramTierRow,
  type DestekProgramVersionRow,
  findTierRuleByVersion,
  listDestekProgramCriteria,
  listDestekProgramTerms,
  listDestekProgramTiers,
} from '../../../db/stores/tesvik/destek/catalogue.ts';

/**
 * The readers below take a version that may be missing and answer it with null or an empty list
 * instead of an error, so a caller can pass a lookup's result straight in.
 */
type Version = DestekProgramVersionRow | null | undefined;

export interface CalculableTierRule {
  versionId: string;
  versionLabel: string;
  /** For calls that open on this day or later. */
  appliesFrom: string | null;
  /** Earlier contracts don't count. */
  countFromDate: string | null;
  /**
   * Both code lists are stored as one text each; splitCodes turns them into arrays in tierRuleOf.
   */
  excludedProgramCodes: string[];
  supplierOnlyProgramCodes: string[];
  /**
   * Tiers carry no mark of their own here, so a caller has only the rule's `verified` to go by.
   */
  tiers: Pick<DestekProgramTierRow, 'tierNo' | 'fromCount' | 'toCount' | 'rateText' | 'capMinor'>[];
  verified: boolean;
  sourceLabel: string;
}

export type SupportTerm = Pick<
  DestekProgramTermRow,
  | 'id'
  | 'element'
  | 'supportKind'
  | 'rateText'
  | 'multiplierText'
  | 'capMinor'
  | 'capCurrency'
  | 'lowerLimitMinor'
  | 'termMonths'
  | 'scoreText'
> & { verified: boolean };

/**
 * Three things must hold together: the row's own state is 'dogrulandi', its sourceRef is neither
 * null nor empty, and versionCalculable accepts the version. A verified row under a version that
 * fails that check therefore still gives false.
 */
const isVerified = (
  version: DestekProgramVersionRow,
  { verification, sourceRef }: { verification: VerificationState; sourceRef: string | null },
) => verification === 'dogrulandi' && Boolean(sourceRef) && versionCalculable(version);

/**
 * Shared by the tiers, criteria and terms, so that all three leave out rows that aren't active.
 * The tier rule itself is found by the version's id alone.
 */
const activeOf = ({ id }: DestekProgramVersionRow) => ({ versionId: id, statuses: ['aktif'] as const });

/** How the version's rate and cap follow from a company's earlier projects. */
export function tierRuleOf(db: Db, version: Version): CalculableTierRule | null {
  // Without a version the query is skipped; no version and a version without a rule both end as
  // null.
  const rule = version && findTierRuleByVersion(db, version.id);
  if (!rule) return null;
  const { versionLabel } = version;
  const { appliesFrom, countFromDate, sourceRef, documentVersion, accessedOn } = rule;
  // An unverified rule is returned too, so callers must look at `verified`. The rule has to meet
  // more than a criterion or term does: besides isVerified it needs a documentVersion and an
  // accessedOn. A null or empty sourceRef shows as 'kaynak yok' in the label.
  return {
    versionId: version.id,
    versionLabel,
    appliesFrom,
    countFromDate,
    excludedProgramCodes: splitCodes(rule.excludedProgramCodes),
    supplierOnlyProgramCodes: splitCodes(rule.supplierOnlyProgramCodes),
    tiers: listDestekProgramTiers(db, activeOf(version)).map(
      ({ tierNo, fromCount, toCount, rateText, capMinor }) => ({
        tierNo,
        fromCount,
        toCount,
        rateText,
        capMinor,
      }),
    ),
    verified: isVerified(version, rule) && Boolean(documentVersion) && accessedOn !== null,
    sourceLabel: `${versionLabel} · ${sourceRef || 'kaynak yok'}`,
  };
}

/**
 * Unverified criteria stay in the list with `verified` false; dropping them would hide a condition
 * from whoever checks the list.
 */
export const criteriaOf = (db: Db, version: Version): CriterionRule[] =>
  version
    ? listDestekProgramCriteria(db, activeOf(version)).map((criterion) => ({
        id: criterion.id,
        code: criterion.code,
        kind: criterion.kind,
        label: criterion.label,
        paramText: criterion.paramText,
        exceptionFact: criterion.exceptionFact,
        exceptionText: criterion.exceptionText,
        sourceRef: criterion.sourceRef,
        verified: isVerified(version, criterion),
      }))
    : [];

/**
 * As with criteria, a term is marked and not filtered, each by its own verification and source.
 */
export const termsOf = (db: Db, version: Version): SupportTerm[] =>
  version
    ? listDestekProgramTerms(db, activeOf(version)).map((term) => ({
        id: term.id,
        element: term.element,
        supportKind: term.supportKind,
        rateText: term.rateText,
        multiplierText: term.multiplierText,
        capMinor: term.capMinor,
        capCurrency: term.capCurrency,
        lowerLimitMinor: term.lowerLimitMinor,
        termMonths: term.termMonths,
        scoreText: term.scoreText,
        verified: isVerified(version, term),
      }))
    : [];
