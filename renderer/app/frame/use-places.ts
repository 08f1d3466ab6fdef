import { useLocation } from '@tanstack/react-router';
import { type ContextType, useMemo } from 'react';
import { openScreen, type PlaceContext } from '#kit/page/open-screen.ts';
import { useAppContext } from '../context/app-context.ts';

/** Follows what points, notices and findings name: the company first, then its period, then the screen. */
export function usePlaces(): ContextType<typeof PlaceContext> {
  const { pathname, search } = useLocation();
  const { companyId, setCompanyId, periodId, setPeriodId } = useAppContext();
  return useMemo(() => {
    const shown = new Map(Object.entries(search).map(([key, value]) => [key, String(value)]));
    return {
      isShown: ({ rota, arama = {}, sirket, donem }) =>
        rota === pathname &&
        (!sirket || sirket === companyId) &&
        (!donem || donem === periodId) &&
        Object.entries(arama).every(([key, value]) => shown.get(key) === value),
      async open({ rota, arama, sirket, donem }) {
        if (sirket && !(await setCompanyId(sirket))) return;
        if (donem) setPeriodId(donem);
        openScreen(rota, arama);
      },
    };
  }, [pathname, search, companyId, setCompanyId, periodId, setPeriodId]);
}
