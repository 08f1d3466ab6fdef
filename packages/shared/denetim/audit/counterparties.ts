import { canonicalCode } from '../../analiz/accounts/account-code.ts';
import { normalizeForSearch } from '../../text/folding.ts';
import { partyKey } from '../../text/party-key.ts';

export interface Counterparty {
  ledgerKey: string | null;
  name: string;
  direction?: string;
}

type KeyOf = (row: Counterparty) => string | null;

const codeOf: KeyOf = ({ ledgerKey }) => ledgerKey && canonicalCode(ledgerKey);
const nameOf: KeyOf = ({ name, direction }) => `${direction} ${normalizeForSearch(name)}`;
const firmOf: KeyOf = (row) => `${row.direction} ${partyKey(row.name) || nameOf(row)}`;

/**
 * Gives each row of the ledger the saved one of the same counterparty: what was typed under its very name, else what was
 * saved for its code, else what bears its name in another spelling. What is left of the saved rows is in no ledger.
 */
export function pairCounterparties<Ledger extends Counterparty, Saved extends Counterparty>(
  ledger: readonly Ledger[],
  saved: readonly Saved[],
): { savedOf: ReadonlyMap<Ledger, Saved>; left: Saved[] } {
  const savedOf = new Map<Ledger, Saved>();
  const pairBy = (keyOf: KeyOf, among: readonly Saved[]) => {
    // Names are folded only where there is something to find.
    if (!among.length) return;
    const byKey = new Map(among.map((row) => [keyOf(row), row]));
    for (const row of ledger) {
      const key = keyOf(row);
      const found = savedOf.has(row) ? undefined : byKey.get(key);
      if (found && byKey.delete(key)) savedOf.set(row, found);
    }
  };
  const codes = new Set(ledger.map(codeOf));
  const left = () => {
    const taken = new Set(savedOf.values());
    return saved.filter((row) => !taken.has(row) && !codes.has(codeOf(row)));
  };
  pairBy(
    nameOf,
    saved.filter(({ ledgerKey }) => ledgerKey === null),
  );
  pairBy(codeOf, saved);
  pairBy(nameOf, left());
  pairBy(firmOf, left());
  return { savedOf, left: left() };
}
