/** "33124 (5. mükerrer)": a day's issues share their number, so only together do they name one. */
export const gazeteSayisiAdi = (sayi: number | string, mukerrer: number): string =>
  mukerrer ? `${sayi} (${mukerrer}. mükerrer)` : String(sayi);
