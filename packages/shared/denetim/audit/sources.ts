/*
 * Defines the form of a legal source, as a schema and as the type derived from it, and lists the
 * laws and the communiqué that the audit texts cite.
 */
import { z } from 'zod';

export const auditSourceSchema = z.object({
  title: z.string(),
  publisher: z.string(),
  date: z.string(),
  dateKind: z.enum(['yayim', 'erisim']),
  url: z.string(),
});
export type AuditSource = z.output<typeof auditSourceSchema>;

/** Dated by the Official Gazette; the address is that of the state's register of legislation. */
const published = (title: string, date: string): AuditSource => ({
  title,
  date,
  publisher: 'Resmî Gazete',
  dateKind: 'yayim',
  url: 'https://www.mevzuat.gov.tr',
});

/**
 * Each entry is a single shared object, which lets guide.ts drop repeated sources by identity.
 * Dates are day first, so they can't be sorted as text.
 */
export const AUDIT_SOURCES = {
  VUK: published('213 sayılı Vergi Usul Kanunu', '10.01.1961'),
  GVK: published('193 sayılı Gelir Vergisi Kanunu', '06.01.1961'),
  KVK: published('5520 sayılı Kurumlar Vergisi Kanunu', '21.06.2006'),
  KDVK: published('3065 sayılı Katma Değer Vergisi Kanunu', '02.11.1984'),
  TEBLIG_565: published('565 Sıra No.lu Vergi Usul Kanunu Genel Tebliği', '25.09.2024'),
} as const;
