/*
 * Finds the Turkish label under which a database table is shown to users. An exact entry in the
 * shared table labels wins, then the first matching prefix, then a general label, so a caller gets
 * a text even for an unknown table.
 */
import { TABLE_LABELS } from '../../data/table-labels.ts';
import { defined } from '../../money/defined.ts';

/** A company's records bear the names that the audit trail gives them. */
const COMPANY_TABLE_LABELS = TABLE_LABELS;

/** Tried in this order. */
export const COMPANY_TABLE_PREFIX_LABELS = defined<readonly (readonly [prefix: string, label: string])[]>(
  [
    ['arge_ind_', 'Ar-Ge indirimi kayıtları'],
    ['arge_', 'Ar-Ge kayıtları'],
    ['sgk_', 'SGK teşvik kayıtları'],
    ['ofis_', 'Ofis kayıtları'],
    ['kurulus_', 'Şirket kuruluşu kayıtları'],
    ['giris_', 'Girişim ve patent kayıtları'],
    ['ihrac_', 'Hizmet ihracatı kayıtları'],
    ['istisna_', 'İstisna ve gümrük kayıtları'],
    ['kos_', 'Destek programı kayıtları'],
    ['tkd_', 'Destek programı kayıtları'],
    ['destek_', 'Destek ve teşvik kayıtları'],
    ['incentive_', 'Yatırım teşviki kayıtları'],
    ['tgb_', 'Teknokent kayıtları'],
    ['dd_', 'Döviz dönüşüm desteği kayıtları'],
    ['ymm_', 'YMM dosyası kayıtları'],
    ['reconciliation_', 'Mutabakat kayıtları'],
    ['contribution_', 'Yatırım teşviki kayıtları'],
    ['kv_certificate_', 'Yatırım teşviki kayıtları'],
    ['diib_', 'Dahilde işleme izin belgesi'],
  ],
  'Tablo adlarının ön ekleri modüllerin ön ekleridir; kullanıcıya modülün Türkçe adı gösterilir.',
  '2026-10-18',
);

/**
 * A longer prefix must stand before the shorter one it begins with: "arge_ind_x", if it has no
 * label of its own, becomes 'Ar-Ge indirimi kayıtları', but would be 'Ar-Ge kayıtları' if 'arge_'
 * were tried first.
 */
export const companyTableLabel = (table: string): string =>
  COMPANY_TABLE_LABELS[table] ??
  COMPANY_TABLE_PREFIX_LABELS.value.find(([prefix]) => table.startsWith(prefix))?.[1] ??
  'Diğer kayıtlar';
