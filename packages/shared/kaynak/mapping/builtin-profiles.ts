/*
 * Holds the built-in starting profiles for reading accounting databases. ZIRVE_MAPPING is checked
 * by its schema while the module loads, so an invalid entry throws at import and not at first use.
 * The profiles differ in how much they bring: one has a full mapping, the others only candidates.
 */
import type { z } from 'zod';
import type { sourceProfileSchema } from './profile.ts';
import { type SourceMapping, sourceMappingSchema } from './schema.ts';

/** A firm's year is one database, so it needs no firm filter. */
export const ZIRVE_MAPPING: SourceMapping = sourceMappingSchema.parse({
  lines: {
    table: 'yevmiye',
    columns: {
      date: 'Fistar',
      voucherNo: 'Fisno',
      accountCode: 'Gmkod',
      debit: 'Borclu',
      credit: 'Alacakli',
    },
  },
  accounts: { table: 'hesplan', columns: { code: 'Kod', name: 'Aciklama' } },
});

const note = 'Tablo ve sütun adları adaydır; eşleme, programdan alınan Excel mizanıyla doğrulanmalıdır.';
/**
 * Shared by the three profiles, with each word spelled both with Turkish letters and without.
 */
const voucherTypes = { opening: ['AÇILIŞ', 'ACILIS'], closing: ['KAPANIŞ', 'KAPANIS'] };

/**
 * Typed as the schema's input: the entries are not parsed here.
 */
export const BUILTIN_PROFILES: readonly z.input<typeof sourceProfileSchema>[] = [
  {
    program: 'zirve',
    name: 'Zirve (aday profil)',
    note,
    mapping: ZIRVE_MAPPING,
    candidates: {
      tables: {
        lines: ['yevmiye'],
        accounts: ['hesplan'],
        company: ['FirmalarListesi', 'sirketbilgileri', 'bilgifirma'],
      },
      columns: {
        date: ['Fistar'],
        voucherNo: ['Fisno'],
        accountCode: ['Gmkod'],
        debit: ['Borclu'],
        credit: ['Alacakli'],
      },
      voucherTypes,
    },
  },
  {
    program: 'gms',
    name: 'GMS.NET (aday profil)',
    note,
    candidates: { tables: { company: ['T_BIL_FIRMA'] }, voucherTypes },
  },
  { program: 'genel_sql', name: 'Genel SQL Server (aday profil)', note, candidates: { voucherTypes } },
];
