/*
 * Finds the screen, and where needed its tab, for the table named in a source reference. The
 * function settles cheques by their label first and looks every other table up in a fixed map. Its
 * answer is a bare target that doesn't tell whether the screen exists or is open in the menu;
 * useOpenSource checks both before it navigates.
 */
import { GIRIS_PATHS } from '#shared/tesvik/girisim/targets.ts';
import { IHRAC_PATH } from '#shared/tesvik/ihracat/values.ts';
import { GUMRUK_PATH } from '#shared/tesvik/istisna/catalogue.ts';

/**
 * Path and search stay apart, as the router's navigate takes them; where search is missing,
 * useOpenSource passes an empty object.
 */
export interface ScreenTarget {
  to: string;
  search?: Readonly<Record<string, string>>;
}

/** Of a source reference, what tells its screen. */
export interface LinkedSource {
  table?: string | undefined;
  id?: string;
  /**
   * Read for cheques alone: a label that starts with "Yazılan" leads to /nakit/yazilan-cekler,
   * another or a missing one to /nakit/alinan-cekler.
   */
  label?: string | undefined;
}

/**
 * Shared by payments and cashflow_items, which differ by tab: gerceklesen for the first, bakiye
 * for the second.
 */
const DAILY_FINANCE = '/nakit/gunluk-finans';

/**
 * Keys must match the table's name exactly, case included. Tables may share a screen: products and
 * installments both open /banka/urun-riskleri. A search entry goes along to the screen, so
 * arge_ind_periods opens /tesvik/destek/arge-harcama with sekme set to donemler. Cheques have no
 * entry, because sourceRoute answers for them before it looks here.
 */
const SCREENS: ReadonlyMap<string, ScreenTarget> = new Map([
  ['products', { to: '/banka/urun-riskleri' }],
  ['installments', { to: '/banka/urun-riskleri' }],
  ['bank_limits', { to: '/banka/limit-ve-findeks' }],
  ['banks', { to: '/banka/bankalar' }],
  ['insurances', { to: '/banka/sigortalar' }],
  ['arge_ind_center_staff', { to: '/tesvik/destek/arge-merkezi', search: { sekme: 'personel' } }],
  ['arge_ind_periods', { to: '/tesvik/destek/arge-harcama', search: { sekme: 'donemler' } }],
  ['destek_projects', { to: '/tesvik/destek/projeler' }],
  ['destek_expenses', { to: '/tesvik/destek/projeler' }],
  ['destek_time_entries', { to: '/tesvik/destek/projeler' }],
  ['destek_revenues', { to: '/tesvik/destek/projeler' }],
  ['destek_supports', { to: '/tesvik/destek/tahsisler' }],
  ['giris_badges', { to: GIRIS_PATHS.girisimler, search: { sekme: 'rozet' } }],
  ['giris_ip_tasks', { to: GIRIS_PATHS.fikriHaklar, search: { sekme: 'gorevler' } }],
  ['giris_vc_obligations', { to: GIRIS_PATHS.yukumluluk }],
  ['ihrac_service_exports', { to: IHRAC_PATH }],
  ['istisna_gumruk_files', { to: GUMRUK_PATH }],
  ['incentive_certificates', { to: '/tesvik/belgeler' }],
  ['incentive_spendings', { to: '/tesvik/belgeler' }],
  ['contribution_uses', { to: '/tesvik/katki-defteri', search: { sekme: 'kullanimlar' } }],
  ['tkd_files', { to: '/tesvik/destek/tubitak' }],
  ['tkd_payments', { to: '/tesvik/destek/tubitak' }],
  ['tgb_registrations', { to: '/tesvik/destek/teknokent' }],
  ['tgb_reports', { to: '/tesvik/destek/teknokent-rapor' }],
  ['incentive_machines', { to: '/tesvik/yasam-dongusu', search: { sekme: 'makineler' } }],
  ['incentive_supports', { to: '/tesvik/yasam-dongusu', search: { sekme: 'destekler' } }],
  ['kos_files', { to: '/tesvik/destek/kosgeb' }],
  ['kos_credits', { to: '/tesvik/destek/kosgeb' }],
  ['kos_support_lines', { to: '/tesvik/destek/kosgeb' }],
  ['kurulus_processes', { to: '/tesvik/kurulus' }],
  ['ofis_doc_requests', { to: '/ofis/belge-isteme' }],
  ['ofis_fees', { to: '/ofis/sozlesme-alacak' }],
  ['ofis_work_items', { to: '/ofis/donem-isleri' }],
  ['renewals', { to: '/banka/yenileme-takvimi' }],
  ['collaterals', { to: '/banka/teminatlar' }],
  ['bank_costs', { to: '/banka/maliyetler' }],
  ['offers', { to: '/banka/teklifler' }],
  ['account_balances', { to: '/nakit/bakiye-ve-bloke' }],
  ['bank_statements', { to: '/nakit/ekstre' }],
  ['payments', { to: DAILY_FINANCE, search: { sekme: 'gerceklesen' } }],
  ['cashflow_items', { to: DAILY_FINANCE, search: { sekme: 'bakiye' } }],
  ['payment_approvals', { to: '/nakit/odeme-onaylari' }],
  ['manual_commissions', { to: '/nakit/faiz-ve-komisyonlar' }],
  ['tax_calendar', { to: '/uyum/vergi-takvimi' }],
  ['data_sources', { to: '/veri/kaynaklar' }],
  ['ledger_batches', { to: '/musteri/cari-yaslandirma' }],
  ['promissory_notes', { to: '/musteri/senetler' }],
  ['collection_promises', { to: '/musteri/tahsilat-plani' }],
  ['ledger_batches', { to: '/musteri/cari-yaslandirma', search: { sekme: 'yuklemeler' } }],
  ['investment_cases', { to: '/karar/yatirim' }],
  ['companies', { to: '/veri/sirketler' }],
]);

/** The screen that keeps the records of a source's table. */
export function sourceRoute({ table = '', label }: LinkedSource): ScreenTarget | null {
  // Both kinds of cheques share a table; the label tells them apart.
  if (table === 'cheques')
    return { to: label?.startsWith('Yazılan') ? '/nakit/yazilan-cekler' : '/nakit/alinan-cekler' };
  // A table without an entry gives null, on which useOpenSource shows a notice instead of
  // navigating.
  return SCREENS.get(table) ?? null;
}
