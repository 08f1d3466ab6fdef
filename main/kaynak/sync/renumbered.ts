// A new chart of accounts gives customers and suppliers other codes. What users linked to the old ones goes on.
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { customerLedgerLinks } from '../../db/schema/index.ts';
import { accountNames, listTrialBalanceLines } from '../../db/stores/analiz/trial-balance-lines.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import { listLedgerLinks } from '../../db/stores/musteri/customer-ledger-links.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import type { WriteContext } from '../../router/context.ts';

/** The trial balance whose codes users know: the period's own, of a new year's first one the last year's. */
export function presentMizanId(db: Db, { companyId, ...period }: FiscalPeriodRow): string | null {
  const present = guncelMizan(db, companyId, period.id);
  const before = present ? undefined : companyYears(db, companyId).openingOf(period);
  return (present ?? (before && guncelMizan(db, companyId, before.id)))?.id ?? null;
}

/** The accounts of some main accounts that another trial balance lacks, by their main account and name. */
function onlyIn(db: Db, trialBalanceId: string, otherId: string, prefixes: readonly string[]) {
  const others = new Set(
    listTrialBalanceLines(db, otherId, { prefixes }).map(({ accountCode }) => canonicalCode(accountCode)),
  );
  return Map.groupBy(
    listTrialBalanceLines(db, trialBalanceId, { prefixes })
      .map(({ accountCode, accountName }) => ({
        code: canonicalCode(accountCode),
        name: foldText(accountName),
      }))
      .filter(({ code, name }) => name && !others.has(code)),
    ({ code, name }) => `${anaHesapKodu(code)} ${name}`,
  );
}

/** An account that is gone goes on under the only new code of its name. */
export function linkRenumbered(
  { db, repo }: Pick<WriteContext, 'db' | 'repo'>,
  companyId: string,
  beforeId: string | null,
  afterId: string,
): void {
  const all = listLedgerLinks(db, { companyId, includeArchived: true });
  const links = new Map(
    all.flatMap((link) => (link.status === 'aktif' ? [[canonicalCode(link.counterpartyCode), link]] : [])),
  );
  const [before, after] = [beforeId, afterId].map((id) => accountNames(db, id, [...links.keys()]));
  const gone = [...(before?.keys() ?? [])].filter((code) => !after?.has(code));
  if (!beforeId || !gone.length) return;
  const mains = [...new Set(gone.map(anaHesapKodu))];
  const [old, renewed] = [onlyIn(db, beforeId, afterId, mains), onlyIn(db, afterId, beforeId, mains)];
  const known = new Set(all.map(({ counterpartyCode }) => canonicalCode(counterpartyCode)));
  for (const [name, [account, namesake]] of old) {
    const link = account && !namesake && links.get(account.code);
    const [only, another] = renewed.get(name) ?? [];
    if (!link || !only || another || known.has(only.code)) continue;
    const { customerId } = link;
    saveWithHistory(
      customerLedgerLinks,
      { companyId, customerId, counterpartyCode: only.code },
      repo,
      `Hesap planı değişti: ${account.code} hesabı ${only.code} oldu.`,
    );
  }
}
