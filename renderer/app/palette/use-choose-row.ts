/*
 * Turns a row chosen in the search into a navigation. The row's type picks the target: a screen
 * goes to its own path, a help hit to the help route, and a record first passes through the
 * company switch, which can stop it. The search closes before any of this, so a refused switch
 * leaves the user on the old page with the search gone.
 */
import { useNavigate } from '@tanstack/react-router';
import { HELP_ROUTE, helpSearch } from '#kit/help/address.ts';
import { notifyInfo } from '#kit/messages/toasts.ts';
import type { RecordResult } from '#shared/contracts/ozet/genelbakis.ts';
import { ALL_COMPANIES, useAppContext } from '../context/app-context.ts';
import { showsOneCompany } from '../links/one-company.ts';
import { recordTarget } from './record-target.ts';
import type { PaletteRow } from './use-palette-rows.ts';

/** Opens what the user has chosen; `close` closes the search first. */
export function useChooseRow(close: () => void) {
  const navigate = useNavigate();
  const { companyId, companies, setCompanyId } = useAppContext();

  /** A record of another company is shown in that company. */
  async function enterCompany(owner: RecordResult['companyId'], path: string): Promise<boolean> {
    // With all companies selected, a record opens without a switch, unless its path shows one
    // company only; then the context moves to the owner first.
    const shownToAll = companyId === ALL_COMPANIES && !showsOneCompany(path);
    if (!owner || shownToAll || owner === companyId) return true;
    const company = companies.find(({ id }) => id === owner);
    if (!company) return true;
    // Awaited before the message and the navigation: on a false result neither happens.
    if (!(await setCompanyId(owner))) return false;
    notifyInfo(`Şirket bağlamı ${company.name} olarak değiştirildi; kayıt bu şirkete ait.`);
    return true;
  }

  return async (row: PaletteRow | undefined): Promise<void> => {
    // A screen with a disabledReason is ignored and the search stays open, but one that is also
    // marked closed is still navigated to.
    if (!row || (row.type === 'ekran' && row.screen.disabledReason && !row.screen.closed)) return;
    close();
    switch (row.type) {
      case 'ekran':
        return navigate({ to: row.screen.path });
      case 'yardim':
        return navigate({ to: HELP_ROUTE, search: helpSearch(row.help.id) });
      case 'kayit': {
        const { path, search } = recordTarget(row.record);
        if (!(await enterCompany(row.record.companyId, path))) return;
        return navigate({ to: path, search });
      }
    }
  };
}
