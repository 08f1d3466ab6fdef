/*
 * Feeds raw messages to hataMetniOlustur and matches the wording it gives for known causes and for
 * an empty message, with paths, e-mail addresses and numbers of nine or more digits masked while
 * an eight-digit number stays.
 */
import { expect, test } from 'vitest';
import { NO_VOUCHERS } from './chain.ts';
import { hataMetniOlustur } from './failures.ts';

test.each([
  [
    "Cannot open backup device 'C:\\Yedek\\a.bak'.",
    /^Yedek dosyası veri motoru.* Teknik ayrıntı: Cannot open backup device '<yol>'\.$/,
  ],
  ['Başlatılamadı:\nLocalDB', /^Veri motoru \(LocalDB\)/],
  ['\\\\sunucu\\pay ali@ornek.com 123456789 12345678', /^<yol> <e-posta> <sayı> 12345678$/],
  [NO_VOUCHERS, /mizan çıkarılamadı\.$/],
  ['', /^İşlem tamamlanamadı\.$/],
])('words %j for the user', (raw, expected) => expect(hataMetniOlustur(raw)).toMatch(expected));
