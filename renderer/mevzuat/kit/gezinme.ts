import { useNavigate } from '@tanstack/react-router';
import { useMemo } from 'react';
import { MEVZUAT_GECMIS_ROUTE, MEVZUAT_MADDE_ROUTE } from '#shared/mevzuat/yerler.ts';
import type { CardLink } from '#shared/ozet/overview/card-state.ts';

export interface MaddeHedefi {
  belge: string;
  /** Only of a text that isn't the current one. */
  surum?: string | null;
  /** Of the article; the first one without it. */
  anahtar?: string | null;
  /** Its words are marked in the text. */
  q?: string | null;
}

export interface GecmisHedefi {
  belge: string;
  onceki: string;
  yeni: string;
}

export const maddeBaglantisi = ({ belge, surum, anahtar, q }: MaddeHedefi): CardLink => ({
  path: MEVZUAT_MADDE_ROUTE,
  search: { belge, ...(surum && { surum }), ...(anahtar && { madde: anahtar }), ...(q && { q }) },
});

/** Leads to an article and to the comparison of two versions. */
export function useMevzuatGezinme() {
  const navigate = useNavigate();
  return useMemo(
    () => ({
      madde(target: MaddeHedefi) {
        const { path, search } = maddeBaglantisi(target);
        void navigate({ to: path, search });
      },
      gecmis: (target: GecmisHedefi) => void navigate({ to: MEVZUAT_GECMIS_ROUTE, search: { ...target } }),
    }),
    [navigate],
  );
}
