/** Values that leaked into what a user reads. */
const BAD_TEXT = /\b(?:undefined|NaN|Infinity)\b|\[object \w+\]|Invalid Date/g;
const CONTEXT_CHARS = 40;
const MAX_FINDINGS = 20;

export interface TextFinding {
  token: string;
  context: string;
}

/** The words around a place in a text, on one line. */
export const baglamOf = (text: string, index: number, length: number): string =>
  text
    .slice(Math.max(0, index - CONTEXT_CHARS), index + length + CONTEXT_CHARS)
    .replace(/\s+/g, ' ')
    .trim();

export function scanBadText(text: string): TextFinding[] {
  const findings: TextFinding[] = [];
  for (const { 0: token, index } of text.matchAll(BAD_TEXT)) {
    const context = baglamOf(text, index, token.length);
    if (findings.some((known) => known.token === token && known.context === context)) continue;
    findings.push({ token, context });
    if (findings.length === MAX_FINDINGS) break;
  }
  return findings;
}
