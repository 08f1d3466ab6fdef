/*
 * Joins the open findings to the summary strip through a context. The path of the drawn screen
 * decides whether the queries may run. Their results become one value, from which both the
 * critical extras and the enriching function are made. A route whose summary isn't of the kind
 * 'baglam' provides null instead.
 */
import type { ReactNode } from 'react';
import type { OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import { OzetBaglamiContext } from '#kit/ozet/ozet-tanimi.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { useApiQuery } from '../api/hooks.ts';
import { useDrawnPath } from '../context/drawn-path.ts';
import { useBaglam } from '../context/screen-context.ts';
import { ozetTanimi } from '../routes/registry.ts';
import { type BaglamVerisi, baglamVerisiOlustur, kritikEkstralari, ozetiZenginlestir } from './context.ts';

const FRESH_MS = 15_000;
const SHOWN_OF_ALL_PERIODS = 20;
/** Those of the chosen period are found among those of all periods. */
const SEARCHED_FOR_A_PERIOD = 500;

function useBaglamVerisi(enabled: boolean): BaglamVerisi | null {
  const { companyId, periodId, allCompanies } = useBaglam();
  const options = { enabled, staleTime: FRESH_MS, retry: false };
  const errors: OperationInput<'bulgu.liste'> = { companyId, groups: ['hata_tutarsizlik'] };
  // The matrix belongs to one company, so this query waits for a company and a period even when
  // the others run.
  const matris = useApiQuery(
    'veriSagligi.matris',
    { companyId, includeArchived: true },
    { ...options, enabled: enabled && Boolean(companyId && periodId) },
  );
  const ozet = useApiQuery('bulgu.ozet', companyId ? { companyId, periodId } : {}, options);
  // The input names no period, hence the wider limit once a company and a period are chosen.
  const kritikListe = useApiQuery(
    'bulgu.liste',
    {
      ...errors,
      severities: ['kritik'],
      limit: companyId && periodId ? SEARCHED_FOR_A_PERIOD : SHOWN_OF_ALL_PERIODS,
    },
    options,
  );
  const kaliteListe = useApiQuery(
    'bulgu.liste',
    { ...errors, sourceTypes: ['veri_kalitesi'], limit: 200 },
    options,
  );
  // The hooks above run on every render, as React requires; null here keeps cached results from a
  // screen that doesn't ask for them.
  return enabled
    ? baglamVerisiOlustur({
        companyId,
        periodId: companyId && periodId,
        tumSirketler: allCompanies,
        matris,
        ozet,
        kritikListe,
        kaliteListe,
      })
    : null;
}

/** Lets the strip of a route that asks for it tell of the open findings. */
export function FindingsContext({ children }: { children: ReactNode }) {
  const path = useDrawnPath();
  const baglam = useBaglamVerisi(ozetTanimi(path)?.tur === 'baglam');
  const ekler = baglam && {
    kritik: kritikEkstralari(baglam),
    // Counts are asked for at '/' alone.
    zenginlestir: (girdi: OzetGirdisi, genelMi: boolean) =>
      ozetiZenginlestir(girdi, baglam, { genelMi, sayimlar: path === '/' }),
  };
  return <OzetBaglamiContext value={ekler}>{children}</OzetBaglamiContext>;
}
