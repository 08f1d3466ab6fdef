export interface SurumFarki {
  degisenMadde: number;
  eklenenMadde: number;
  cikarilanMadde: number;
  mulgaOlanMadde: number;
}

/** What a version changed; the first one has nothing before it. */
export function surumFarkMetni(fark: SurumFarki | null): string {
  if (!fark) return 'İlk sürüm';
  const { degisenMadde, eklenenMadde, cikarilanMadde, mulgaOlanMadde } = fark;
  const repealed = mulgaOlanMadde > 0 ? `, ${mulgaOlanMadde} mülga oldu` : '';
  return `${degisenMadde} değişti, ${eklenenMadde} eklendi, ${cikarilanMadde} çıkarıldı${repealed}`;
}
