import type { DataQualityCheck } from './check.ts';

/** Checks in the order in which they tell about a statement; the others stand between the last two. */
const RANKS: ReadonlyMap<string, number> = new Map([
  ['BILANCO_DENKLIGI', 0],
  ['GT_BILANCO_UYUMU', 1],
  ['GT_BEYAN_MUTABAKATI', 1],
  ['MIZAN_DENKLIGI', 3],
]);
const OTHER_RANK = 2;

const rankOf = ({ checkCode }: DataQualityCheck) => RANKS.get(checkCode) ?? OTHER_RANK;

function softened(check: DataQualityCheck): DataQualityCheck {
  const { checkCode, severity, passed, message } = check;
  if (!passed && severity === 'ERROR' && ['BILANCO_DENKLIGI', 'MIZAN_DENKLIGI'].includes(checkCode))
    return {
      ...check,
      severity: 'WARNING',
      message: `[Beyanname/doğrudan tablo kaynağı] ${message} Fark, eşlenemeyen kalemlerden gelebilir; onaylarsanız analiz mevcut kalemlerle sürer.`,
    };
  if (passed && checkCode === 'MIZAN_DENKLIGI')
    return {
      ...check,
      message:
        'İç kayıt denkliği sağlandı: bilanço + gelir tablosu kalemlerinin çift taraflı toplamları eşit. Bu teknik bir kontroldür; bilanço denkliği ve gelir tablosu uyumu ayrıca listelenir.',
    };
  return check;
}

/** A statement has no turnovers, and items that weren't recognised may unbalance it: the user may accept that. */
export const applyStatementSourceRules = (checks: readonly DataQualityCheck[]): DataQualityCheck[] =>
  checks
    .filter(({ checkCode }) => checkCode !== 'MIZAN_TUTAR_DENKLIGI')
    .map(softened)
    .sort((a, b) => rankOf(a) - rankOf(b));
