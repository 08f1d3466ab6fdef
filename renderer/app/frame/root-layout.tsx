/*
 * Lays out the window around the routed screen: top bar, sidebar, scrolling content and status
 * bar. It also works out what the screens and shared components need to know about the current
 * place, and hands it down through nested contexts. The path from `useDrawnPath` yields the
 * summary and the rights, the menu state yields the trail and the reasons why links are closed,
 * and the address filters yield the pointed row. The sidebar and bars sit inside the two outer
 * contexts, while the others wrap the content alone.
 */
import { Outlet } from '@tanstack/react-router';
import { useMemo, useRef } from 'react';
import { ClosedScreenContext } from '#kit/form/guarded-link.tsx';
import { GenelOzetContext, genelOzetOlustur } from '#kit/ozet/ozet-tanimi.ts';
import { PlaceContext } from '#kit/page/open-screen.ts';
import { ScreenRightsContext, ScreenTrailContext } from '#kit/page/screen-trail.ts';
import { PointedRowContext } from '#kit/table/pointed-row.ts';
import { FindingsContext } from '../bulgu/provider.tsx';
import { ALL_COMPANIES, useAppContext } from '../context/app-context.ts';
import { useDrawnPath } from '../context/drawn-path.ts';
import { useUrlFilters } from '../context/url-filters.ts';
import { MenuYenilendiNotu } from '../menu/menu-renewed-note.tsx';
import { useRouteClosed, useScreenTrail } from '../menu/menu-state.ts';
import { hasScreen, ozetTanimi, screenRights, trailNames } from '../routes/registry.ts';
import { AppNotices } from './app-notices.tsx';
import { ScreenGuard } from './screen-guard.tsx';
import { Sidebar } from './sidebar/sidebar.tsx';
import { StatusBar } from './status-bar.tsx';
import { GeciciSirketSeridi } from './temporary-company-strip.tsx';
import { TopBar } from './top-bar.tsx';
import { useNewScreen } from './use-new-screen.ts';
import { usePlaces } from './use-places.ts';

/**
 * Serves as the element's id, as its key for scroll restoration and as an argument of
 * `useNewScreen`, so the three stay in step.
 */
const CONTENT_ID = 'icerik';
const NO_SUCH_SCREEN = 'Bu ekran bu sürümde yok.';

/**
 * Builds the summary for a path from its definition and the current company and period. A path
 * without a definition gives null. The names are null when no single company or period is
 * selected.
 */
function useRouteSummary(path: string) {
  const { companyId, company, period } = useAppContext();
  const tanim = ozetTanimi(path);
  const baglam = {
    tumSirketler: companyId === ALL_COMPANIES,
    sirketAdi: company?.name ?? null,
    donemEtiketi: period?.label ?? null,
  };
  return tanim ? genelOzetOlustur({ tanim, baglam }) : null;
}

/** The window's frame around every screen. */
export function RootLayout() {
  // Shared by `useNewScreen` and the skip button. The element has a `tabIndex` of -1, which lets
  // `focus()` reach it without making it a stop for the Tab key.
  const content = useRef<HTMLElement>(null);
  useNewScreen(content, CONTENT_ID);
  // Its string form is the key of `Outlet`: when it changes, React unmounts the screen and builds
  // a new one, dropping its component state. The providers around it stay mounted.
  const { geciciSecili } = useAppContext();
  const trail = useScreenTrail();
  // Memoised, as are the reasons and rights below, so that consumers of the context aren't redrawn
  // by each render of the frame.
  const names = useMemo(() => trailNames(trail), [trail]);
  const { isClosed, hint } = useRouteClosed();
  // Gives a function from a path to the reason it can't be opened, or null if it can. A closed
  // route is asked about first, so its hint wins over the text for a screen that doesn't exist.
  const closedReason = useMemo(
    () => (path: string) => (isClosed(path) ? hint : hasScreen(path) ? null : NO_SUCH_SCREEN),
    [isClosed, hint],
  );
  const path = useDrawnPath();
  const places = usePlaces();
  // A filter in the address needn't be a string; anything else is passed on below as no pointed
  // row.
  const [{ satir }] = useUrlFilters();
  const summary = useRouteSummary(path);
  const rights = useMemo(() => screenRights(path), [path]);
  return (
    <ClosedScreenContext value={closedReason}>
      <ScreenTrailContext value={names}>
        <div className="flex h-dvh flex-col overflow-hidden">
          <button
            type="button"
            onClick={() => content.current?.focus()}
            className="sr-only focus-visible:not-sr-only focus-visible:absolute focus-visible:z-50 focus-visible:m-2 focus-visible:rounded-md focus-visible:bg-surface focus-visible:px-3 focus-visible:py-1.5 focus-visible:shadow-floating"
          >
            İçeriğe geç
          </button>
          <TopBar />
          <GeciciSirketSeridi />
          <div className="flex min-h-0 flex-1">
            <Sidebar />
            <main
              ref={content}
              id={CONTENT_ID}
              tabIndex={-1}
              data-scroll-restoration-id={CONTENT_ID}
              className="relative min-w-0 flex-1 scroll-pb-18 overflow-y-auto px-6 py-4 outline-none [--sticky-edge:-1rem] low:py-2 low:[--sticky-edge:-0.5rem] [--sticky-ground:var(--zv-page)]"
            >
              <MenuYenilendiNotu />
              {/* What a screen holds from the real data ends where the temporary company begins. */}
              <GenelOzetContext value={summary}>
                <FindingsContext>
                  <PlaceContext value={places}>
                    <PointedRowContext value={typeof satir === 'string' ? satir : undefined}>
                      <ScreenRightsContext value={rights}>
                        <Outlet key={String(geciciSecili)} />
                      </ScreenRightsContext>
                    </PointedRowContext>
                  </PlaceContext>
                </FindingsContext>
              </GenelOzetContext>
            </main>
          </div>
          <StatusBar />
        </div>
        <AppNotices />
        <ScreenGuard />
      </ScreenTrailContext>
    </ClosedScreenContext>
  );
}
