// Rules of the bank records that the window tells before the services enforce them.
import type { SessionUser } from '../../access/session-user.ts';

export const BANK_EDITOR_REASON =
  'Banka kayıtları tüm şirketler için ortaktır; yalnız sahip veya yönetici değiştirebilir.';
export const ONLY_ACTIVE_ACCOUNT = 'Yalnız aktif hesap düzenlenir; önce yeniden etkinleştirin.';

export const mayEditBanks = (role: SessionUser['role'] | undefined): boolean =>
  role === 'sahip' || role === 'yonetici';

interface CollateralParties {
  collateralType: string;
  bankId?: string | null | undefined;
  bankNameText?: string | null | undefined;
  counterparty?: string | null | undefined;
}

/** What a collateral lacks of its parties, by field. */
export function collateralGaps(values: CollateralParties): { bankId?: string; counterparty?: string } {
  return {
    ...(!values.bankId &&
      !values.bankNameText?.trim() && { bankId: 'Bankayı seçin veya banka adını yazın.' }),
    ...(values.collateralType === 'teminat_mektubu' &&
      !values.counterparty?.trim() && {
        counterparty: 'Teminat mektubunun muhatabını (verildiği kurum) yazın.',
      }),
  };
}

type InstallmentAmounts = Record<
  'principalMinor' | 'interestMinor' | 'commissionMinor' | 'otherMinor',
  number | null
> & {
  totalMinor: number;
};

export const PARTS_ABOVE_TOTAL = 'anapara, faiz, komisyon ve diğer toplamı taksit tutarını aşamaz.';

/** What of an instalment its parts don't explain; none when no part was entered. */
export function unexplainedMinor(line: InstallmentAmounts): number | null {
  const parts = [line.principalMinor, line.interestMinor, line.commissionMinor, line.otherMinor].flatMap(
    (part) => part ?? [],
  );
  return parts.length ? parts.reduce((rest, part) => rest - part, line.totalMinor) : null;
}

export const partsExceedTotal = (line: InstallmentAmounts): boolean => (unexplainedMinor(line) ?? 0) < 0;
