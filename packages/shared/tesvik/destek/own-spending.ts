// What a project's expense records hold that isn't its own spending.
import { D, HUNDRED } from '../../money/decimal.ts';
import { decimalToMinor, minorToDecimal } from '../../money/minor.ts';

export interface ClassifiedExpense {
  isAsset: boolean;
  isDepreciation: boolean;
  expenseDate: string;
  amountMinor: number | null;
  /** Of an asset, for a year. */
  depreciationMinor: number | null;
  /** Of a cost that the project shares with others, as decimal text; none where all of it is the project's. */
  projectSharePercent: string | null;
}

const partOf = (minor: number | null, { projectSharePercent }: ClassifiedExpense): number =>
  minor === null || projectSharePercent === null
    ? (minor ?? 0)
    : decimalToMinor(minorToDecimal(minor).times(D(projectSharePercent)).dividedBy(HUNDRED));

const yearOf = ({ expenseDate }: ClassifiedExpense): string => expenseDate.slice(0, 4);
const sum = (minors: readonly number[]): number => minors.reduce((a, b) => a + b, 0);

/** The others' part of shared invoices, and what is written off of assets that the project has paid for already. */
export function spentElsewhere(expenses: readonly ClassifiedExpense[]): number {
  const others = expenses.map((one) => (one.amountMinor ?? 0) - partOf(one.amountMinor, one));
  const assets = expenses.filter(({ isAsset }) => isAsset);
  const written = Map.groupBy(
    expenses.filter(({ isAsset, isDepreciation }) => isDepreciation && !isAsset),
    yearOf,
  );
  const again = [...written].map(([year, ofYear]) =>
    Math.min(
      sum(ofYear.map((one) => partOf(one.amountMinor, one))),
      sum(assets.map((asset) => (yearOf(asset) < year ? partOf(asset.depreciationMinor, asset) : 0))),
    ),
  );
  return sum(others) + sum(again);
}
