/*
 * Joins the permission check, the deletion window and the notice about leftovers for a screen that
 * lists companies. One access reason, worked out on each render, decides both whether the window
 * may open and whether the leftovers are shown. The caller has to render `window` and `leftovers`
 * itself.
 */
import type { ReactNode } from 'react';
import { notifyInfo } from '#kit/messages/toasts.ts';
import { useOpened } from '#kit/record/opened.ts';
import { usePermission } from '#kit/session/permission.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { ALL_COMPANIES_REQUIRED } from '#shared/contracts/sirket/company-purge.ts';
import { purgeUnavailableReason } from './confirmation.ts';
import { LeftoversNotice } from './leftovers-notice.tsx';
import { VeriliSilPenceresi } from './purge-window.tsx';

interface CompanyPurge {
  unavailableReason(companies: readonly Company[]): string | null;
  /** Opens the window for the companies, or says why it can't. */
  ask(companies: readonly Company[]): void;
  window: ReactNode;
  leftovers: ReactNode;
}

/** Deleting archived companies with their data from the companies screen. */
export function useCompanyPurge(): CompanyPurge {
  const { user, reasonFor } = usePermission();
  const { show, draw } = useOpened<readonly Company[]>();
  // A user who lacks access to all companies gets that reason first; the delete permission is
  // looked at only after it.
  const accessReason = user?.allCompanies ? reasonFor('delete', 'yonetim') : ALL_COMPANIES_REQUIRED;
  const unavailableReason = (companies: readonly Company[]) =>
    purgeUnavailableReason(companies, accessReason);
  return {
    unavailableReason,
    // Checks the companies again at the moment of asking, so a caller that didn't consult
    // `unavailableReason` beforehand still can't open the window for an active company.
    ask(companies) {
      const reason = unavailableReason(companies);
      if (reason) notifyInfo(reason);
      else show(companies);
    },
    window: draw((companies, frame) => <VeriliSilPenceresi companies={companies} {...frame} />),
    leftovers: accessReason === null && <LeftoversNotice />,
  };
}
