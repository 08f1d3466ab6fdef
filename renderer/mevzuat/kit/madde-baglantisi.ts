import { MEVZUAT_MADDE_ROUTE } from '#shared/mevzuat/yerler.ts';

/** Leads to an article of the legislation store. */
export const maddeBaglantisi = (belge: string, anahtar: string) => ({
  path: MEVZUAT_MADDE_ROUTE,
  search: { belge, anahtar },
});
