/** Another relief that counts the same revenue, or may do so; with a whole sentence that says so. */
export interface RevenueUse {
  state: 'sayiliyor' | 'belirsiz';
  reason: string;
}
