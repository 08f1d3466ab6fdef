/*
 * Decides whether supports of two programmes may draw on one source, from a list of rules handed
 * in by the caller. `lookupCompat` answers with a relation and a message for the user; whatever it
 * can't establish comes back as "dogrulanmali" instead of as permission. `pairIssues` turns the
 * relation into an issue or into none.
 */
import { COMPAT_RELATION_LABELS, type CompatRelation } from '../catalogue.ts';

export interface CompatRule {
  programACode: string;
  programBCode: string;
  relation: CompatRelation;
  /** The document or article that says so. */
  sourceRef: string | null;
}

export interface Compat {
  relation: CompatRelation;
  verified: boolean;
  message: string;
  rule: CompatRule | null;
}

/** A rule that somebody has verified: it names what it rests on. */
export const isSourcedRule = ({ relation, sourceRef }: CompatRule): boolean =>
  relation !== 'dogrulanmali' && Boolean(sourceRef?.trim());

/**
 * Passes on the rule when one was found but lacks its source, so the caller can tell that from no
 * rule at all.
 */
const unverified = (message: string, rule: CompatRule | null = null): Compat => ({
  relation: 'dogrulanmali',
  verified: false,
  message: `Hesaplanamadı: ${message}`,
  rule,
});

/** Whether supports of two programmes may use one source. */
export function lookupCompat(rules: readonly CompatRule[], a: string | null, b: string | null): Compat {
  // Must come before the equality test, or two supports without a programme would pass as the same
  // one.
  if (a === null || b === null)
    return unverified(
      'desteklerden birinin program kaydı seçilmemiş; uyumluluk için hangi programlar olduğu bilinmeli.',
    );
  if (a === b)
    return {
      relation: 'farkli_gider_pay_donem',
      verified: true,
      message: 'Aynı programın iki destek kaydı aynı kaynağı bölüşebilir; toplam tahsis kaynağı aşamaz.',
      rule: null,
    };
  // The order of the two codes doesn't matter. With several rules for a pair the first in the list
  // decides.
  const rule = rules.find(
    ({ programACode, programBCode }) =>
      (programACode === a && programBCode === b) || (programACode === b && programBCode === a),
  );
  if (!rule) return unverified(`${a} ile ${b} arasındaki uyumluluk için matriste kaynaklı bir kural yok.`);
  if (!isSourcedRule(rule))
    return unverified(`${a} ile ${b} kuralının dayanağı (belge ya da madde) yazılı değil.`, rule);
  const { relation, sourceRef } = rule;
  return {
    relation,
    verified: true,
    message: `${a} ile ${b}: ${COMPAT_RELATION_LABELS[relation]} (dayanak: ${sourceRef}).`,
    rule,
  };
}
