/*
 * Creates a file, reads its items, fills in four and then freezes it.
 */
import type { TestCore } from '#main/testing/test-core.ts';

/** The year's file for the sworn adviser, half prepared. */
export async function addYmmFile({ request }: TestCore, companyId: string): Promise<void> {
  const { id: fileId } = await request('ymm.dosyaKaydet', {
    companyId,
    title: '2025 kurumlar vergisi YMM hazırlık dosyası',
    taxKind: 'KV',
    year: 2025,
    phase: 'hazirlik',
  });
  const { items } = await request('ymm.dosyaDetay', { companyId, id: fileId });
  const add = (kalemId: string, more: object) =>
    request('ymm.kalemKaydet', { companyId, fileId, kalemId, docState: 'bekliyor', ...more });
  // Gives undefined when the item or its result is missing. Declaring b3 with its own computed
  // amount makes the two agree.
  const resultOf = (id: string) => items.find(({ kalemId }) => kalemId === id)?.result.amountMinor;
  await add('b3', { declaredMinor: resultOf('b3'), docState: 'var', docRef: 'Banka dekontları 2025/1-14' });
  await add('b5', { declaredMinor: 610_400_00, docState: 'istendi' });
  await add('b2', {});
  await add('b6', { declaredMinor: 85_000_00 });
  // Comes last, so that the items are saved before the freeze.
  await request('ymm.dondur', { companyId, fileId, reason: 'Ön inceleme için gönderildi' });
}
