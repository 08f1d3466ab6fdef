// A new chart of accounts gives a bank's sub-account another code; the books before it keep the earlier one.
import { dividedBy } from '#shared/dates/span.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import type { BankAccountRow } from './banks.ts';

type Codes = Pick<BankAccountRow, 'ledgerCode' | 'formerLedgerCodesJson'>;

interface StoredCode {
  code: string | null;
  /** The first day on which it was no longer the account's; the present code has none. */
  closedFrom: string | null;
}

function codesOf({ ledgerCode, formerLedgerCodesJson }: Codes) {
  const stored = storedJson<StoredCode[]>(formerLedgerCodesJson) ?? [];
  const codes = [...stored, { code: ledgerCode, closedFrom: null }];
  return codes.map((one, at) => ({ ...one, validFrom: codes[at - 1]?.closedFrom ?? '' }));
}

/** Without a day the present one. */
const holds = (day: string | undefined) => (one: StoredCode) =>
  !one.closedFrom || (day !== undefined && day < one.closedFrom);

/** The account's code below 102 in the books of that day. */
export const ledgerCodeOn = (account: Codes, day: string): string | null =>
  codesOf(account).find(holds(day))?.code ?? null;

function asStored(codes: readonly StoredCode[]): Codes {
  const told = codes.filter(({ code }, at) => at === codes.length - 1 || codes[at + 1]?.code !== code);
  return {
    ledgerCode: told.at(-1)?.code ?? null,
    formerLedgerCodesJson: JSON.stringify(
      told.slice(0, -1).map(({ code, closedFrom }) => ({ code, closedFrom })),
    ),
  };
}

/** The code was wrong: all books that had it get the other one. */
export function withCorrectedCode(account: Codes, code: string | null, day?: string): Codes {
  const codes = codesOf(account);
  const wrong = codes.find(holds(day));
  return asStored(codes.map((one) => (one === wrong ? { ...one, code } : one)));
}

/** On these days the books call the account otherwise. */
export function withOtherCode(
  account: Codes,
  code: string,
  days: { from: string; until: string | null },
): Codes {
  const codes = codesOf(account);
  const former = codes.find(holds(days.from));
  return asStored(
    codes.flatMap((one) => {
      if (one !== former) return one;
      const { before, during, after } = dividedBy(one, days);
      return [before ?? [], { ...during, code }, after ?? []].flat();
    }),
  );
}
