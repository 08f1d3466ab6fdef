import type { Option } from '#kit/form/option-select.tsx';
import { useNakitLookups } from '../common/scope.ts';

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
