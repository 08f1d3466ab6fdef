import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatInteger } from '#shared/text/display.ts';

type Doubt = OperationOutput<'defter.onizle'>['doubts'][number];

/** A question of whose entries some were left out, and where among the others it stood. */
export interface Settled {
  doubt: Doubt;
  leftOut: readonly string[];
  at: number;
}

/**
 * All questions in the order in which they came. One that was answered stays, so that its entries can be taken after all;
 * `isAnswered` tells whether the program has heard of the last answer.
 */
export function doubtsWithAnswers(
  doubts: readonly Doubt[],
  settled: readonly Settled[],
  isAnswered: boolean,
  onSettle: (settled: Settled[]) => void,
) {
  const isKnown = ({ text }: Doubt) => settled.some(({ doubt }) => doubt.text === text);
  const all: { doubt: Doubt; leftOut: readonly string[] }[] = doubts
    .filter((doubt) => isAnswered || !isKnown(doubt))
    .map((doubt) => ({ doubt, leftOut: [] }));
  for (const one of settled.toSorted((a, b) => a.at - b.at)) all.splice(one.at, 0, one);
  return all.map(({ doubt, leftOut }, at) => {
    const choiceOf = (label: string, rows: readonly string[]) => ({
      label,
      checked: rows.every((row) => leftOut.includes(row)),
      onChange(isLeftOut: boolean) {
        const others = leftOut.filter((row) => !rows.includes(row));
        const now = isLeftOut ? [...others, ...rows] : others;
        onSettle([
          ...settled.filter((one) => one.doubt.text !== doubt.text),
          ...(now.length ? [{ doubt, leftOut: now, at }] : []),
        ]);
      },
    });
    const count = doubt.rows.length;
    return {
      text: doubt.text,
      isSettled: leftOut.length > 0,
      ...(count && {
        answer: choiceOf(count > 1 ? `Bu ${formatInteger(count)} kaydı alma` : 'Bu kaydı alma', doubt.rows),
        parts: doubt.parts.map(({ name, rows }) => choiceOf(name, rows)),
      }),
    };
  });
}
