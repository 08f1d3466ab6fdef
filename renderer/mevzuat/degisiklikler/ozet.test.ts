/*
 * Checks the summary for a quiet day and for a day that still needs a manual check, by calling
 * ozetOlustur on plain objects without rendering.
 */
import { expect, test } from 'vitest';
import { ozetOlustur } from './ozet.ts';

const step = { durum: 'tamam', ileti: '' } as const;
/**
 * The baseline triggers no condition: scanned today, 3 laws watched, 0 matches, automatic scan on.
 * Each test changes just what it is about.
 */
const VIEW: Parameters<typeof ozetOlustur>[0] = {
  ileti: 'Sessiz gün.',
  uyarilar: [],
  bugunSayisi: 0,
  izlenenSayisi: 3,
  tarama: {
    durum: 'basarili',
    ileti: 'Okundu.',
    zaman: null,
    bugunTarandi: true,
    gazete: step,
    ozelge: step,
  },
  ayar: { kip: 'sabah', saat: '08:30', surum: 1 },
};

test('a quiet scanned day asks for nothing', () => {
  expect(ozetOlustur(VIEW)).toEqual({ neOluyor: ['Sessiz gün.'], dikkat: [], bekliyor: [] });
});

test('with automatic scans off and nothing scanned, both lists lead to the manual check', () => {
  const { dikkat, bekliyor } = ozetOlustur({
    ...VIEW,
    tarama: { ...VIEW.tarama, durum: 'kismen', bugunTarandi: false },
    ayar: { ...VIEW.ayar, kip: 'kapali' },
  });
  expect(dikkat?.map(({ metin }) => metin)).toEqual(['Okundu.', expect.stringContaining('“Şimdi denetle”')]);
  // Here bekliyor holds two entries, because 3 watched laws and 0 matches add none, so its first
  // and last are the whole list.
  expect([bekliyor?.[0], bekliyor?.at(-1)]).toEqual([
    expect.stringContaining('“Şimdi denetle”'),
    expect.stringContaining('otomatik taramayı açın'),
  ]);
});
