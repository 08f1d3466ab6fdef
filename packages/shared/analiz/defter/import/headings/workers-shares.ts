// What a worker gets of each job stands beside what the customer has paid for it: “İşçilik;Parça;Usta hakkı”, or “Prim” behind his name.
import { READ_AS_COST, READ_AS_INCOME } from '../kinds/kind-column.ts';
import { WORKER, WORKERS } from '../kinds/words.ts';
import { FEE, isRest, isSpentNamed, TURNOVER } from './day-columns.ts';
import { WITHIN } from './read-names.ts';
import type { Reading } from './readings.ts';
import { sumOf, type Table } from './relations.ts';

const SHARE = '(?:hak|pay|prim|yuzde|komisyon)\\w*';
const OF_WORKER = new RegExp(
  `^(?:${WORKERS})(?:lar|ler)?(?:n?[ae]|y[ae]|n?in)?(?: (?:${SHARE}|(?:yevmiye|harclig|ucret)\\w*|verilen|verdigim|odenen|odedigim))?$`,
);
const BESIDE_NAME = new RegExp(`^${SHARE}$|^verilen$`);
const LABOUR = /^iscilik\b/;
const PARTS = /^(?:yedek )?parca\b/;

/** The jobs as earned and their workers' shares as spent; null where no share is less than what its job has brought. */
export function workersShares({ texts, below, money }: Table): Reading | null {
  const textOf = (column: number) => texts[column] ?? '';
  const isNamed = texts.some((text, column) => WORKER.test(text) && !money.includes(column));
  const shares = money.filter(
    (column) => OF_WORKER.test(textOf(column)) || (isNamed && BESIDE_NAME.test(textOf(column))),
  );
  const others = money.filter((column) => !shares.includes(column));
  const hasLabour = others.some((column) => LABOUR.test(textOf(column)));
  const isJob = (column: number) =>
    [FEE, LABOUR, TURNOVER].some((name) => name.test(textOf(column))) ||
    (hasLabour && PARTS.test(textOf(column)));
  const jobs = others.filter(isJob);
  const rest = others.filter((column) => !isJob(column) && isRest(textOf(column)));
  const costs = others.filter((column) => ![...jobs, ...rest].includes(column));
  // One of them may be what the others make.
  const whole = jobs.find((column) => {
    const parts = jobs.filter((other) => other !== column);
    return parts.length > 1 && below.every((row) => sumOf(row, parts).eq(sumOf(row, [column])));
  });
  const earned = whole === undefined ? jobs : [whole];
  const isPart =
    below.every((row) => sumOf(row, shares).lte(sumOf(row, earned))) &&
    below.some((row) => sumOf(row, shares).lt(sumOf(row, earned)));
  if (!shares.length || !jobs.length || !isPart || !costs.every((column) => isSpentNamed(textOf(column))))
    return null;
  const spent = [...shares, ...costs];
  const within = [...rest, ...jobs.filter((column) => !earned.includes(column))];
  return {
    earned,
    spent,
    isSaid: true,
    names: new Map([
      ...earned.map((column) => [column, READ_AS_INCOME] as const),
      ...spent.map((column) => [column, READ_AS_COST] as const),
      ...within.map((column) => [column, WITHIN] as const),
    ]),
  };
}
