import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import { TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { isAskedBack, isWithheldVat, WITHHELD_VAT_ACCOUNTS } from '#shared/vergi/kdv/carried.ts';
import type { Db } from '../../db/connection.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import type { NettedWith } from '../../db/stores/belge/taken-back.ts';

export function vatNettedWith(db: Db, mizan: Pick<TrialBalanceRow, 'id'>): NettedWith {
  const withheld = linesOfAccounts(db, mizan.id, WITHHELD_VAT_ACCOUNTS).filter(isWithheldVat);
  const askedBack = linesOfAccounts(db, mizan.id, ['190', '192']).filter(isAskedBack);
  const taxes = linesOfAccounts(db, mizan.id, [TURET_HESAPLAR.value.odenecekVergi]);
  const named = taxes.filter(({ accountName }) => taxesNamedIn(accountName).size);
  const [toPay, otherTaxes] = [true, false].map((isVat) =>
    named.filter(({ accountName }) => taxesNamedIn(accountName).has('kdv') === isVat).map(postedCode),
  ) as [string[], string[]];
  return { withheld: withheld.map(postedCode), askedBack: askedBack.map(postedCode), toPay, otherTaxes };
}
