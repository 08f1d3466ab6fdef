import { localDateIso } from '#shared/dates/iso-date.ts';
import { fakeNetwork } from '../scene/network.ts';
import type { Scene } from '../scene/scene.ts';

/** The central bank's bulletin of the day, with one currency. */
const bulletinOf = (date: string, code: string, buying: string, selling: string) => {
  const [year, month, day] = date.split('-');
  return `<?xml version="1.0" encoding="UTF-8"?>
<Tarih_Date Tarih="${day}.${month}.${year}" Date="${month}/${day}/${year}" Bulten_No="${year}/1">
  <Currency CrossOrder="0" Kod="${code}" CurrencyCode="${code}"><Unit>1</Unit><CurrencyName>${code}</CurrencyName>
    <ForexBuying>${buying}</ForexBuying><ForexSelling>${selling}</ForexSelling>
  </Currency>
</Tarih_Date>`;
};

/** Without a network no rate comes; with one the bulletin's rates are stored as they stand there. */
export async function merkezBankasiKurlari(scene: Scene): Promise<void> {
  const today = localDateIso(new Date());
  scene.check('ağ kapalıyken', (await scene.call('kur.refresh', {})).status, 'kapali');
  const asked: string[] = [];
  fakeNetwork(scene, async (address) => {
    asked.push(new URL(String(address)).pathname);
    // The archive of earlier days is empty.
    return asked.length === 1
      ? new Response(bulletinOf(today, 'CHF', '52.1034', '52.4381'))
      : new Response('', { status: 404 });
  });
  scene.check('ağ açıkken', (await scene.call('kur.refresh', {})).status, 'guncellendi');
  scene.check('ilk sorulan', asked[0], '/kurlar/today.xml');
  const rates = await scene.call('kur.list', { currency: 'CHF' });
  scene.check(
    'saklanan kurlar',
    rates.map(({ rateDate, forexBuying, forexSelling }) => ({ rateDate, forexBuying, forexSelling })),
    [{ rateDate: today, forexBuying: '52.1034', forexSelling: '52.4381' }],
  );
}
