import { formatDate } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';

/** Where a payment may stand in statements that nobody has loaded. */
export const missingStatementText = (missing: readonly string[]): string =>
  missing.length ? ` ${missing.join(' ve ')} yüklenmemiş: ödeme orada olabilir, önce ekstreyi yükleyin.` : '';

export interface UnseenPayment {
  on: string;
  minor: number;
  ledgerCode: string;
  /** The accounts whose statements would show it. */
  accounts: readonly string[];
}

/** A payment that a ledger takes from a bank account whose statements show none. */
export const unseenPaymentText = ({ on, minor, ledgerCode, accounts }: UnseenPayment): string =>
  ` Muavin ${formatDate(on)} günü ${formatMoneyMinor(minor, 'TRY')} tutarın ${ledgerCode} hesabından ödendiğini yazıyor, ${accounts.map((label) => `“${label}”`).join(' ve ')} hesabının o günleri gösteren ekstresinde ise böyle bir ödeme yok: hangisinin doğru olduğuna bakın.`;
