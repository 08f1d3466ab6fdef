import { useNavigate } from '@tanstack/react-router';
import { useCallback } from 'react';
import { notifyInfo } from '#kit/messages/toasts.ts';
import type { CardLink, CardState } from '#shared/ozet/overview/card-state.ts';
import { ALL_COMPANIES, useAppContext } from '../context/app-context.ts';
import { useRouteClosed } from '../menu/menu-state.ts';
import { hasScreen } from '../routes/registry.ts';
import { showsOneCompany } from './one-company.ts';
import { type LinkedSource, sourceRoute } from './source-route.ts';

const NO_SCREEN = 'Bu kaynak için ayrı bir kayıt ekranı yok.';

/** Opens the screen of a figure's source, or says why not: `<Figure onOpenSource={useOpenSource()} …>`. */
export function useOpenSource(): (source: LinkedSource) => void {
  const navigate = useNavigate();
  const { isClosed, hint } = useRouteClosed();
  return useCallback(
    (source) => {
      if (source.table === 'fx_rates')
        return notifyInfo('Kur bilgisi üst çubuktaki kur şeridinden güncellenir veya elle girilir.');
      const target = sourceRoute(source);
      if (!target || !hasScreen(target.to)) return notifyInfo(NO_SCREEN);
      if (isClosed(target.to)) return notifyInfo(hint);
      void navigate({ to: target.to, search: target.search ?? {} });
    },
    [navigate, isClosed, hint],
  );
}

/**
 * Follows a link to a record; from another single company it goes to the record's company first, and from all companies
 * where the screen needs one.
 */
export function useGoTo(): (link: CardLink, recordCompanyId?: string | null) => Promise<void> {
  const navigate = useNavigate();
  const { isClosed, hint } = useRouteClosed();
  const { companyId, company, companies, setCompanyId } = useAppContext();
  return useCallback(
    async ({ path, search = {} }, recordCompanyId) => {
      if (isClosed(path)) return notifyInfo(hint);
      const shownToAll = companyId === ALL_COMPANIES && !showsOneCompany(path);
      const elsewhere = !shownToAll && recordCompanyId !== companyId;
      const owner = elsewhere ? companies.find(({ id }) => id === recordCompanyId) : undefined;
      if (owner) {
        if (!(await setCompanyId(owner.id))) return;
        const before = company ? ` (önceki: ${company.name})` : '';
        notifyInfo(`Şirket bağlamı ${owner.name} olarak değiştirildi; kayıt bu şirkete ait${before}.`);
      }
      await navigate({ to: path, search });
    },
    [navigate, isClosed, hint, companyId, company, companies, setCompanyId],
  );
}

/** Whether a link leads anywhere: its screen exists and the menu hasn't closed it. */
export function useCanOpen(): (path: string) => boolean {
  const { isClosed } = useRouteClosed();
  return useCallback((path) => hasScreen(path) && !isClosed(path), [isClosed]);
}

/** What a click on a card does: a waiting one leads to its first step, a locked one nowhere. */
export function useCardAction(): (card: CardState, link?: CardLink | null) => (() => void) | undefined {
  const goTo = useGoTo();
  const canOpen = useCanOpen();
  return ({ state, firstStep }, link) => {
    const target = state === 'bekliyor' && firstStep ? { path: firstStep.path } : link;
    return state !== 'kilitli' && target && canOpen(target.path) ? () => void goTo(target) : undefined;
  };
}
