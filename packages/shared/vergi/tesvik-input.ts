/*
 * Defines what the investment-incentive calculator accepts and how its choices are called. The
 * object schema checks each field by itself and fills in defaults. Which fields are required
 * depends on `oranKaynagi`, so they are optional there and the refinement at the end demands those
 * that the chosen source needs.
 */
import { z } from 'zod';
import { minorSchema, optionalRate, positiveMinor, zeroMinor } from '../contracts/amounts.ts';
import { idSchema, optionalDate, optionalText, orNone, yilSchema } from '../contracts/fields.ts';
import { issueAt } from '../contracts/rules/issue-at.ts';
import { KURUM_TURLERI } from './corporation-kinds.ts';
import { mixedUpRates } from './tesvik/certificates.ts';

/** Where the contribution and tax-reduction rates come from. */
export const TESVIK_ORAN_KAYNAKLARI = ['program', 'bolge3305', 'belge', 'elle'] as const;
export const TESVIK_PROGRAMLARI = ['teknoloji', 'yerel', 'stratejik', 'oncelikli', 'hedef'] as const;
export type TesvikProgrami = (typeof TESVIK_PROGRAMLARI)[number];

/**
 * Feeds both the limit and its message, so the two can't drift apart.
 */
const MOST_PERIODS = 15;

/** An expansion whose earnings can't be told apart: they are shared out by the ratio of the two assets. */
export const tevsiSchema = z.object({
  tevsiYatirimMinor: minorSchema,
  donemSonuToplamSabitKiymetMinor: minorSchema,
  donemKazanciMinor: minorSchema,
});

export const tesvikDonemSchema = z.object({
  yatirimKazanciMinor: minorSchema,
  digerKazancMinor: minorSchema,
  yatirimTamamlandi: z.boolean(),
  yenidenDegerlemeOrani: optionalRate,
});

/** Input of the investment-incentive calculator. */
export const tesvikInputSchema = z
  .object({
    oranKaynagi: z.enum(TESVIK_ORAN_KAYNAKLARI),
    program: z.enum(TESVIK_PROGRAMLARI).nullish(),
    bolge: z.int().min(1).max(6).nullish(),
    buyukOlcekli: z.boolean().default(false),
    belgeTarihi: optionalDate,
    basvuruTarihi: optionalDate,
    /** Without a reason the two regime answers below override nothing. */
    rejimGerekcesi: optionalText(300),
    belgeId: idSchema.nullish(),
    elleYatirimaKatkiOrani: optionalRate,
    elleVergiIndirimOrani: optionalRate,
    elleDigerFaaliyetOrani: optionalRate,
    sabitYatirimMinor: positiveMinor('Sabit yatırım tutarı sıfırdan büyük olmalıdır.'),
    faizDestegiMinor: zeroMinor,
    makineDestegiMinor: zeroMinor,
    /** The certificate was obtained after 02.08.2024. */
    belge2024SonrasiAlindi: z.boolean().default(true),
    /** The regime of certificates from 24.07.2025 on. */
    yeniRejim: z.boolean().default(true),
    kurumTuru: z.enum(KURUM_TURLERI).default('genel'),
    hesapDonemiYili: yilSchema,
    elleGenelOran: optionalRate,
    donemler: z
      .array(tesvikDonemSchema)
      .max(MOST_PERIODS, `En fazla ${MOST_PERIODS} dönem girilebilir.`)
      .default([]),
    tevsi: orNone(tevsiSchema),
  })
  .superRefine((input, issues) => {
    // Puts the message on the missing field itself and doesn't stop, so one pass can report
    // several.
    const needs = (field: keyof typeof input, message: string) => {
      // Testing for falsy is enough: `bolge` starts at 1, so no valid region counts as missing,
      // and a rate written as '0' is a non-empty string and passes.
      if (!input[field]) issueAt(issues, [field], message);
    };
    // Fields that belong to another source may stay filled in; they are neither demanded nor
    // refused here.
    switch (input.oranKaynagi) {
      case 'program':
        return needs('program', 'Teşvik programını seçin.');
      case 'bolge3305':
        // No return yet, so that a missing region and a missing date are both reported.
        needs('bolge', 'Bölgeyi seçin.');
        return needs('belgeTarihi', '2012/3305 belgesinin tarihini girin.');
      case 'belge':
        return needs('belgeId', 'Teşvik belgesini seçin.');
      case 'elle': {
        needs('elleYatirimaKatkiOrani', 'Belgedeki yatırıma katkı oranını yazın.');
        needs('elleVergiIndirimOrani', 'Belgedeki vergi indirim oranını yazın.');
        // A missing rate is compared as '0', since the checks above have reported it but not ended
        // the case.
        const mixedUp = mixedUpRates(input.elleYatirimaKatkiOrani ?? '0', input.elleVergiIndirimOrani ?? '0');
        // The message goes to the contribution rate alone, though it concerns the pair.
        if (mixedUp) issueAt(issues, ['elleYatirimaKatkiOrani'], mixedUp);
      }
    }
  });
export type TesvikInput = z.output<typeof tesvikInputSchema>;

/**
 * Keyed by the schema's own choices, so a new source fails to compile until it has a name.
 */
export const TESVIK_ORAN_KAYNAGI_ADLARI: Readonly<Record<TesvikInput['oranKaynagi'], string>> = {
  program: '9903 sayılı Karar’ın programı',
  bolge3305: '2012/3305 sayılı Karar’ın bölgesi',
  belge: 'Kayıtlı teşvik belgesi',
  elle: 'Belgeden elle yazılan oranlar',
};
