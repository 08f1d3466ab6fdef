/*
 * Opens a saved calculation on its kind's screen, with the id as `kayit`, and labels those without
 * company.
 */
import { openScreen } from '#kit/page/open-screen.ts';
import type { Calculation } from '#shared/contracts/karar/hesap.ts';
import { HESAP_KIND_ROUTES } from '#shared/karar/hesap/kinds.ts';

export const INDEPENDENT = 'Şirketten bağımsız';

export const openCalculation = ({ id, kind }: Calculation): void =>
  openScreen(HESAP_KIND_ROUTES[kind], { kayit: id });
