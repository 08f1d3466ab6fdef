import type { Option } from '#kit/form/option-select.tsx';
import { useNakitLookups } from '#kit/session/nakit-scope.ts';

/** The company's one active account whose IBAN ends so. */
export function useAccountByEnd(companyId: string): (end: string | null) => string | undefined {
  const { accounts } = useNakitLookups();
  return (end) => {
    const [only, another] = accounts.filter(
      (account) =>
        end !== null &&
        account.companyId === companyId &&
        account.status !== 'arsiv' &&
        account.ibanLast4 === end,
    );
    return another ? undefined : only?.id;
  };
}

/** The company's accounts that aren't archived, and the one that is chosen already. */
export function useAccountOptions(companyId: string | undefined, keptId?: string | null): Option[] {
  const { accounts, bankName } = useNakitLookups();
  return accounts
    .filter(
      (account) => account.companyId === companyId && (account.status !== 'arsiv' || account.id === keptId),
    )
    .map(({ id, bankId, label, currency }) => ({
      value: id,
      label: `${bankName(bankId)} · ${label} · ${currency}`,
    }));
}
