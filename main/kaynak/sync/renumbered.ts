// A new chart of accounts gives customers and suppliers other codes. What users linked to the old ones goes on.
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { formatInteger } from '#shared/text/display.ts';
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

const nameKey = (code: string, name: string) => `${anaHesapKodu(code)} ${foldText(name)}`;

function accountsOf(db: Db, trialBalanceId: string, prefixes: readonly string[]) {
  const lines = listTrialBalanceLines(db, trialBalanceId, { prefixes });
  const codes = lines.map(({ accountCode }) => canonicalCode(accountCode));
  return {
    codes: new Set(codes),
    byName: Map.groupBy(codes, (code, index) => nameKey(code, lines[index]?.accountName ?? '')),
  };
}

/**
 * An account that is gone goes on under the only new code of its name. Where its code has become another firm's, the link
 * ends: it would show that one's balance as the customer's. Returns what the user has to know.
 */
export function linkRenumbered(
  { db, repo }: Pick<WriteContext, 'db' | 'repo'>,
  companyId: string,
  beforeId: string | null,
  afterId: string,
): string | null {
  const all = listLedgerLinks(db, { companyId, includeArchived: true });
  const links = all.filter(({ status }) => status === 'aktif');
  const known = new Set(all.map(({ counterpartyCode }) => canonicalCode(counterpartyCode)));
  const [names, newNames] = [beforeId, afterId].map((id) => accountNames(db, id, [...known]));
  const changed = links.flatMap((link) => {
    const code = canonicalCode(link.counterpartyCode);
    const [name, newName] = [names?.get(code), newNames?.get(code)];
    return name && foldText(name) !== foldText(newName ?? '')
      ? { link, code, name: nameKey(code, name) }
      : [];
  });
  if (!beforeId || !changed.length) return null;
  const mains = [...new Set(changed.map(({ code }) => anaHesapKodu(code)))];
  const [before, after] = [accountsOf(db, beforeId, mains), accountsOf(db, afterId, mains)];
  const taken: string[] = [];
  for (const { link, code, name } of changed) {
    const [only, another] = after.byName.get(name) ?? [];
    if (!only || another || before.byName.get(name)?.length !== 1) continue;
    const reason = `Hesap planı değişti: ${code} hesabı ${only} oldu.`;
    if (after.codes.has(code)) {
      taken.push(code);
      saveWithHistory(
        customerLedgerLinks,
        { id: link.id, version: link.version, status: 'arsiv' },
        repo,
        reason,
      );
    }
    if (known.has(only) || before.codes.has(only)) continue;
    const { customerId } = link;
    saveWithHistory(customerLedgerLinks, { companyId, customerId, counterpartyCode: only }, repo, reason);
  }
  const listed = taken.slice(0, 5).join(', ') + (taken.length > 5 ? ' …' : '');
  return taken.length
    ? `${formatInteger(taken.length)} cari kodu hesap planında başka bir firmaya verilmiş (${listed}); müşterilerin bu kodlarla bağlantısı arşive alındı. Cari Yaşlandırma ve Adat ekranında müşterileri yeni kodlarına bağlayın.`
    : null;
}
