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
 * saved for its code and name, else what bears its name, for accounts are numbered anew, or its code, for firms are
 * renamed. What is left of the saved rows is in no ledger.
 */
export function pairCounterparties<Ledger extends Counterparty, Saved extends Counterparty>(
  ledger: readonly Ledger[],
  saved: readonly Saved[],
): { savedOf: ReadonlyMap<Ledger, Saved>; left: Saved[] } {
  const savedOf = new Map<Ledger, Saved>();
  const unpaired = () => {
    const taken = new Set(savedOf.values());
    return saved.filter((row) => !taken.has(row));
  };
  const pairBy = (keyOf: KeyOf, among = unpaired(), isSame = (_row: Ledger, _found: Saved) => true) => {
    // Names are folded only where there is something to find.
    if (!among.length) return;
    const byKey = new Map(among.map((row) => [keyOf(row), row]));
    for (const row of ledger) {
      if (savedOf.has(row)) continue;
      const key = keyOf(row);
      const found = byKey.get(key);
      if (found && isSame(row, found) && byKey.delete(key)) savedOf.set(row, found);
    }
  };
  pairBy(
    nameOf,
    saved.filter(({ ledgerKey }) => ledgerKey === null),
  );
  pairBy(codeOf, unpaired(), (row, found) => firmOf(row) === firmOf(found));
  pairBy(nameOf);
  pairBy(firmOf);
  pairBy(codeOf);
  const codes = new Set(ledger.map(codeOf));
  return { savedOf, left: unpaired().filter((row) => !codes.has(codeOf(row))) };
}
