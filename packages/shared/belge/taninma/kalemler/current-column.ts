/** Which of two printed columns stands below "Cari Dönem"; null where no heading tells. The lines are folded. */
export function currentColumnOf(lines: readonly string[]): 1 | 2 | null {
  for (const [index, line] of lines.entries()) {
    if (!/(onceki|cari) donem/.test(line)) continue;
    const headings = `${line} ${lines[index + 1] ?? ''}`;
    const [earlier, current] = [headings.indexOf('onceki donem'), headings.indexOf('cari donem')];
    if (earlier >= 0 && current >= 0) return current < earlier ? 1 : 2;
  }
  return null;
}
