/*
 * Builds the three forms that follow a reconciliation letter after it is prepared: marking it
 * sent, setting a reminder and recording the reply. Each function turns a letter into a
 * ContractForm and touches no state. Balances are signed in the letter but entered as a positive
 * amount plus a side, so the reply form splits them on the way in.
 */
import { todayLocal } from '#kit/fields/today.ts';
import type { RecordFormValues } from '#kit/form/record-form-drawer.tsx';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { hasPassed } from '#kit/table/columns-of.tsx';
import {
  type CariMektup,
  cariMutabakatGonderildi,
  cariMutabakatHatirlatma,
  cariMutabakatYanit,
} from '#shared/contracts/musteri/cari-mutabakat.ts';
import {
  CARI_MUTABAKAT_KANAL_ADLARI,
  CARI_MUTABAKAT_YANIT_ADLARI,
  KARSI_YON_ADLARI,
} from '#shared/musteri/mektup/codes.ts';
import { labelOptions } from '#shared/text/options.ts';
import { bakiyeYonuMetni } from './texts.ts';

/**
 * Each form carries the letter's id and version along with just the values it edits.
 */
const about = <Values extends object>({ id, version, letterNo, unvan }: CariMektup, values: Values) => ({
  context: `${letterNo} · ${unvan}`,
  row: { id, version, ...values },
});

/**
 * Serves a first marking and a later correction: the stored date and channel win, and today and
 * 'eposta' fill in when they are null.
 */
export const sendingForm = (letter: CariMektup): ContractForm => ({
  // A reminder that has passed would be refused; left empty it stays as it is.
  ...about(letter, {
    tarih: letter.gonderimTarihi ?? todayLocal(),
    kanal: letter.kanal ?? 'eposta',
    hatirlatmaTarihi: hasPassed(letter.hatirlatmaTarihi) ? null : letter.hatirlatmaTarihi,
  }),
  // The record calls the date gonderimTarihi while the form calls it tarih; this maps the one to
  // the other. The other two fields have the same name on both sides.
  changed: ({ gonderimTarihi }) => ({ tarih: gonderimTarihi }),
  contract: cariMutabakatGonderildi,
  title: 'Mektubu gönderildi olarak işaretle',
  description:
    'Program mektubu dışarıya göndermez. Dosyayı kendiniz gönderdikten sonra gönderim tarihini ve yolunu burada işaretleyin; yanıt takibi buradan başlar.',
  width: 520,
  submitLabel: 'Gönderildi olarak işaretle',
  saved: `${letter.letterNo} gönderildi olarak işaretlendi.`,
  fields: [
    { key: 'tarih', label: 'Gönderim tarihi', kind: 'date', required: true },
    {
      key: 'kanal',
      label: 'Gönderim yolu',
      kind: 'select',
      required: true,
      options: labelOptions(CARI_MUTABAKAT_KANAL_ADLARI),
    },
    {
      key: 'hatirlatmaTarihi',
      label: 'Yanıt için hatırlatma tarihi',
      kind: 'date',
      wide: true,
      hint: 'Bu tarihe kadar yanıt gelmezse mektup listede gecikmiş görünür. Boş bırakılabilir.',
    },
  ],
});

/**
 * Here the reminder is the value being edited, so a date that has passed is kept, unlike in
 * sendingForm.
 */
export const reminderForm = (letter: CariMektup): ContractForm => ({
  ...about(letter, { hatirlatmaTarihi: letter.hatirlatmaTarihi }),
  contract: cariMutabakatHatirlatma,
  title: 'Hatırlatma tarihi',
  description:
    'Bu tarihe kadar yanıt gelmezse mektup listede gecikmiş görünür. Tarihi boş bırakırsanız hatırlatma kalkar.',
  width: 480,
  saved: 'Hatırlatma tarihi kaydedildi.',
  fields: [{ key: 'hatirlatmaTarihi', label: 'Hatırlatma tarihi', kind: 'date' }],
});

/**
 * Ties the amount, side and explanation fields to a reply of disagreement; for other replies they
 * are hidden.
 */
const differs = ({ yanit }: RecordFormValues) => yanit === 'mutabik_degil';

export function replyForm(letter: CariMektup): ContractForm {
  // The other side's balance counts only when they disagreed. Null means none was reported, and
  // the && further down keeps it null, where Math.abs(null) would give 0. A reported -250000
  // becomes 250000 with 'bizden_alacakli'. Without a report the side is taken from our own
  // balance: 90000 gives 'bize_borclu' and an empty amount.
  const reported = letter.yanit === 'mutabik_degil' ? letter.karsiBakiyeMinor : null;
  return {
    ...about(letter, {
      yanit: letter.yanit ?? 'mutabik',
      tarih: letter.yanitTarihi ?? todayLocal(),
      aciklama: letter.aciklama,
      karsiBakiyeMinor: reported && Math.abs(reported),
      karsiYon: (reported ?? letter.bakiyeMinor) < 0 ? 'bizden_alacakli' : 'bize_borclu',
    }),
    // Makes the same split for a record in its stored form. When the balance is not a number,
    // false is spread, which adds nothing, so amount and side are left out together.
    changed: ({ yanitTarihi, karsiBakiyeMinor }) => ({
      tarih: yanitTarihi,
      ...(typeof karsiBakiyeMinor === 'number' && {
        karsiBakiyeMinor: Math.abs(karsiBakiyeMinor),
        karsiYon: karsiBakiyeMinor < 0 ? 'bizden_alacakli' : 'bize_borclu',
      }),
    }),
    contract: cariMutabakatYanit,
    title: 'Karşı tarafın yanıtı',
    description: `Bizim kayıtlarımız: ${bakiyeYonuMetni(letter)}.`,
    saved: 'Yanıt kaydedildi.',
    fields: [
      {
        key: 'yanit',
        label: 'Yanıt',
        kind: 'select',
        required: true,
        options: labelOptions(CARI_MUTABAKAT_YANIT_ADLARI),
      },
      { key: 'tarih', label: 'Yanıt tarihi', kind: 'date', required: true },
      {
        key: 'karsiBakiyeMinor',
        label: `Bildirilen bakiye (${letter.para})`,
        kind: 'money',
        required: true,
        visibleWhen: differs,
      },
      {
        key: 'karsiYon',
        label: 'Karşı taraf',
        kind: 'select',
        required: true,
        options: labelOptions(KARSI_YON_ADLARI),
        visibleWhen: differs,
      },
      {
        key: 'aciklama',
        label: 'Farkın nedeni / açıklama',
        kind: 'textarea',
        wide: true,
        visibleWhen: differs,
      },
    ],
  };
}
