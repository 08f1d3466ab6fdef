/*
 * Judges the patterns of statement rules and compiles the regular ones with RE2JS. A pattern of
 * type 'regex' passes through length, nesting and repeat checks before it is compiled; any other
 * needs only a bounded length and something left after folding. Checking and matching share one
 * cache, so a pattern that was just checked is usually not compiled again to be matched.
 */
import { RE2JS, RE2JSException } from 're2js';
import { foldChars, foldText } from '../../../text/folding.ts';
import { STATEMENT_RULE_LIMITS } from '../limits.ts';

const LIMITS = STATEMENT_RULE_LIMITS.value;
const CACHED_PATTERNS = 500;
/**
 * A null marks a pattern that failed to compile, so undefined alone means that it hasn't been
 * tried.
 */
const expressions = new Map<string, RE2JS | null>();

/** Case is the engine's affair, so plain letters stay as they are: lowered, `\D` would become its opposite. */
const foldPattern = (pattern: string) => pattern.replace(/[^\p{ASCII}]/gu, foldChars);

function compile(pattern: string): RE2JS | null {
  try {
    return RE2JS.compile(foldPattern(pattern), RE2JS.CASE_INSENSITIVE);
  } catch (error) {
    if (error instanceof RE2JSException) return null;
    throw error;
  }
}

/** An expression whose time grows only with the text's length; none for a pattern that doesn't compile. */
export function compiled(pattern: string): RE2JS | null {
  const known = expressions.get(pattern);
  if (known !== undefined) return known;
  // Emptied as a whole rather than by age, so it holds 501 entries at most.
  if (expressions.size > CACHED_PATTERNS) expressions.clear();
  const expression = compile(pattern);
  expressions.set(pattern, expression);
  return expression;
}

function checkExpression(pattern: string): string | null {
  if (!pattern) return 'Düzenli ifadeyi yazın.';
  if (pattern.length > LIMITS.regexPatternMaxLength)
    return `Düzenli ifade en fazla ${LIMITS.regexPatternMaxLength} karakter olabilir.`;
  // Escapes go first, so that `\]` doesn't end a class early; afterwards a literal `\+` or `[+*]`
  // can't pass for a repetition.
  const structure = pattern.replace(/\\./g, 'x').replace(/\[[^\]]*\]/g, 'x');
  // Groups without repetition shrink to x, or the inner parenthesis of `(a+(b))+` would hide the
  // nesting; as `(a+x)+` it is found.
  if (/[+*}][^(]*\)[+*{]/.test(structure.replace(/\([^()+*{]*\)/g, 'x')))
    return 'Düzenli ifadede iç içe yineleme var (örneğin (a+)+); aşırı geri izlemeye yol açabilecek kalıbı sadeleştirin.';
  // Takes both bounds: `{2,500}` yields 2 and 500.
  const repeats = structure.match(/(?<=\{(?:\d*,)?)\d+/g) ?? [];
  if (repeats.some((count) => Number(count) > LIMITS.regexMaxRepeat))
    return `Düzenli ifadede yineleme sayısı en fazla ${LIMITS.regexMaxRepeat} olabilir.`;
  return compiled(pattern)
    ? null
    : 'Düzenli ifade okunamadı. Parantezleri kontrol edin; geri başvuru (\\1) ile ileri ve geri bakış kullanılamaz.';
}

/** What is wrong with a rule's pattern, if anything. */
export function checkRulePattern(matchType: string, pattern: string): string | null {
  if (matchType === 'regex') return checkExpression(pattern);
  if (pattern.length > LIMITS.textPatternMaxLength)
    return `Aranacak metin en fazla ${LIMITS.textPatternMaxLength} karakter olabilir.`;
  return foldText(pattern) ? null : 'Aranacak metinde en az bir harf ya da rakam bulunmalıdır.';
}
