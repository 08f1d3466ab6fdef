// A new chart of accounts gives a bank's sub-account another code; the books before it keep the earlier one.
import { storedJson } from '#shared/wire/parse-json.ts';
import type { BankAccountRow } from './banks.ts';

type Codes = Pick<BankAccountRow, 'ledgerCode' | 'formerLedgerCodesJson'>;

interface CodeUntil {
  code: string | null;
  /** The first day on which it was no longer the account's; the present code has none. */
  closedFrom: string | null;
}

const codesOf = ({ ledgerCode, formerLedgerCodesJson }: Codes): CodeUntil[] => [
  ...(storedJson<CodeUntil[]>(formerLedgerCodesJson) ?? []),
  { code: ledgerCode, closedFrom: null },
];

const holdsUntil = (day: string | undefined) => (one: CodeUntil) =>
  !one.closedFrom || (day !== undefined && day < one.closedFrom);

/** The account's code below 102 in the books of that day. */
export const ledgerCodeOn = (account: Codes, day: string): string | null =>
  codesOf(account).find(holdsUntil(day))?.code ?? null;

function stored(codes: readonly CodeUntil[]): Codes {
  // Neighbours with one code are one.
  const told = codes.filter(({ code }, at) => codes[at + 1]?.code !== code || at === codes.length - 1);
  return {
    ledgerCode: told.at(-1)?.code ?? null,
    formerLedgerCodesJson: JSON.stringify(told.slice(0, -1)),
  };
}

/** The code was wrong: all books that had it get the other one. Without a day those of the present. */
export function withCorrectedCode(account: Codes, code: string | null, day?: string): Codes {
  const codes = codesOf(account);
  const at = codes.findIndex(holdsUntil(day));
  return stored(codes.map((one, index) => (index === at ? { ...one, code } : one)));
}

/** From that day on the books call the account otherwise. */
export function withCodeFrom(account: Codes, code: string, day: string): Codes {
  const codes = codesOf(account);
  const at = codes.findIndex(holdsUntil(day));
  const begins = codes[at - 1]?.closedFrom === day;
  return stored(
    codes.flatMap((one, index) => {
      if (index !== at) return one;
      return begins
        ? { ...one, code }
        : [
            { ...one, closedFrom: day },
            { ...one, code },
          ];
    }),
  );
}
