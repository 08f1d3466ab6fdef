/*
 * Warns about bank accounts that have no balance on record while the same company has a known
 * balance in that currency. Archived companies are dropped first. Each remaining company's own
 * balances then serve twice: the store lookup receives them, and its result is filtered against
 * their currencies.
 */
import { type Issue, issue } from '#shared/money/issue.ts';
import type { Db } from '../../db/connection.ts';
import { accountsWithoutBalance } from '../../db/stores/nakit/account-balances.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';

interface Known {
  companies: readonly Pick<CompanyRow, 'id' | 'status'>[];
  balances: readonly {
    companyId: string;
    currency: string;
    bankId: string | null;
    bankAccountId: string | null;
  }[];
  bankName(id: string): string;
  asOf: string;
}

/** The accounts of which no balance tells, though it is known of others in their currency: their sum is only a part. */
export const uncountedAccounts = (db: Db, { companies, balances, bankName, asOf }: Known): Issue[] =>
  companies
    .filter(({ status }) => status !== 'arsiv')
    .flatMap(({ id }) => {
      const own = balances.filter(({ companyId }) => companyId === id);
      // A company with balances only in TRY gets no warning for its USD account, as it has no USD
      // sum to fall short. With no balances at all, `some` is false for every account, so nothing
      // is reported.
      return accountsWithoutBalance(db, id, own, asOf).filter((account) =>
        own.some(({ currency }) => currency === account.currency),
      );
    })
    .map(({ companyId, bankId, label, currency }) =>
      issue(
        'hesap_bakiyesi_yok',
        'uyari',
        `${bankName(bankId)} · ${label} hesabının ${currency} bakiyesi girilmemiş; açılış bakiyesinde yer almıyor.`,
        { companyId, bankId },
      ),
    );
