/*
 * Describes the three forms behind the reports a zone's management company asks for. A template
 * says which report is wanted and how often, a report record is opened from an active template for
 * one period, and each portal entry then adds an event to that record. As with the project forms,
 * the functions only return descriptions, and saving goes through the contracts they name.
 */
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { RECORD_STATUS_LABELS } from '#kit/record/record-section.tsx';
import {
  teknokentRaporOlay,
  teknokentRaporOlustur,
  teknokentSablonKaydet,
} from '#shared/contracts/tesvik/teknokent/reports.ts';
import type { TeknokentRaporlarView } from '#shared/contracts/tesvik/teknokent/views.ts';
import { TGB_PERIODICITY_LABELS, TGB_REPORT_EVENT_LABELS } from '#shared/tesvik/teknokent/zone-report.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { choice } from '../arge/center-forms.ts';
import { isBlank } from './project-forms.ts';

export type TemplateRow = TeknokentRaporlarView['templates'][number];
export type ReportRow = TeknokentRaporlarView['reports'][number];

/**
 * There is no `fixed` company here, because a template serves all companies. The zone is free text
 * and has to match the name typed in the project's registration. Status is an ordinary field: a
 * template set to anything but 'aktif' is no longer offered when a report is opened. The due day
 * may stay empty.
 */
export const templateForm = (row?: TemplateRow): ContractForm => ({
  contract: teknokentSablonKaydet,
  row,
  title: row ? 'Rapor şablonunu düzenle' : 'Rapor şablonu ekle',
  description:
    'Bölgenin yönetici şirketinin istediği rapor. Şablon bütün şirketlerde kullanılır; son gün, dönemi izleyen ayın günüdür.',
  submitLabel: row ? 'Güncelle' : 'Şablonu kaydet',
  saved: 'Rapor şablonu kaydedildi.',
  width: 680,
  fields: [
    {
      key: 'zoneName',
      label: 'Teknoloji geliştirme bölgesi',
      kind: 'text',
      required: true,
      absent: 'Bölgenin adını yazın.',
      hint: 'Projelerdeki bölge adıyla aynı yazın.',
    },
    { key: 'name', label: 'Raporun adı', kind: 'text', required: true, absent: 'Raporun adını yazın.' },
    { key: 'versionLabel', label: 'Sürüm', kind: 'text', required: true, absent: 'Şablonun sürümünü yazın.' },
    choice('periodicity', 'Sıklık', TGB_PERIODICITY_LABELS, 'aylik'),
    {
      key: 'dueDay',
      label: 'Son teslim günü (1 – 31)',
      kind: 'integer',
      hint: 'Gün belli değilse boş bırakın.',
    },
    { key: 'sourceRef', label: 'Şablonun kaynağı', kind: 'text' },
    { key: 'validFrom', label: 'Geçerlilik başlangıcı', kind: 'date' },
    { key: 'validTo', label: 'Geçerlilik bitişi', kind: 'date' },
    choice('status', 'Kayıt', RECORD_STATUS_LABELS, 'aktif'),
    { key: 'description', label: 'Notlar', kind: 'textarea', wide: true },
  ],
});

/**
 * Only opens new records. The period starts out as January of the given year: 2024 gives
 * 2024-01-01 to 2024-01-31. For another month or a longer period the user has to change the dates,
 * as the chosen template does not adjust them.
 */
export const reportForm = (
  { templates }: TeknokentRaporlarView,
  companyId: string,
  companyLabel: string,
  year: number,
): ContractForm => ({
  contract: teknokentRaporOlustur,
  title: 'Rapor kaydı aç',
  description:
    'Bir dönem için yönetici şirket raporu kaydı. Son teslim tarihi şablonun son teslim gününden türetilir; şablonda gün yoksa isterseniz elle girin.',
  context: `Şirket: ${companyLabel}`,
  submitLabel: 'Rapor kaydını aç',
  saved: 'Rapor kaydı açıldı.',
  // The company is a plain string here, so the caller must have one selected before building the
  // form.
  fixed: () => ({ companyId }),
  fields: [
    {
      key: 'templateId',
      label: 'Şablon',
      kind: 'select',
      required: true,
      wide: true,
      emptyLabel: '— şablon seçin —',
      absent: 'Bir şablon seçin.',
      options: templates
        .filter(({ status }) => status === 'aktif')
        .map(({ id, zoneName, name, versionLabel }) => ({
          value: id,
          label: `${zoneName} · ${name} (${versionLabel})`,
        })),
    },
    {
      key: 'periodFrom',
      label: 'Dönem başlangıcı',
      kind: 'date',
      required: true,
      initial: `${year}-01-01`,
      absent: 'Dönem başlangıcını seçin.',
    },
    {
      key: 'periodTo',
      label: 'Dönem bitişi',
      kind: 'date',
      required: true,
      initial: `${year}-01-31`,
      absent: 'Dönem bitişini seçin.',
    },
    {
      key: 'dueDate',
      label: 'Son teslim tarihi (elle)',
      kind: 'date',
      hint: 'Boş bırakırsanız şablondaki gün kullanılır.',
    },
  ],
});

/**
 * The kinds that can't be saved without a portal reference.
 */
const ASKS_REFERENCE = ['gonderim', 'duzeltme'];
/**
 * Built from the list above so that every kind that demands a reference also shows its field;
 * otherwise the message would concern a field the user can't see. For 'kabul' and 'ret' the
 * reference is visible but optional.
 */
const SHOWS_REFERENCE = [...ASKS_REFERENCE, 'kabul', 'ret'];
/**
 * The note field is shown for every kind, so this list only decides when it may not be blank.
 */
const ASKS_NOTE = ['ret', 'duzeltme_talebi'];

/**
 * Records what the user has already done in the portal; saving it sends no report. It takes no
 * existing event, so each save adds a new one.
 */
export const portalForm = (report: ReportRow): ContractForm => ({
  contract: teknokentRaporOlay,
  // A blank reference with 'gonderim' gives the message, with 'kabul' it gives false. `String` is
  // there because a form value may also be a boolean or undefined; such a value matches no entry
  // in the lists.
  check: ({ kind, portalRef, note }) => ({
    portalRef:
      ASKS_REFERENCE.includes(String(kind)) &&
      isBlank(portalRef) &&
      'Gönderim için portal referansı zorunludur.',
    note: ASKS_NOTE.includes(String(kind)) && isBlank(note) && 'Açıklamayı yazın.',
  }),
  title: 'Gönderim kaydı ekle',
  description:
    'Raporu yönetici şirketin portalına kendiniz gönderdikten sonra gönderim kanıtını girin. Gönderim için tarih ve portal referansı (başvuru, takip ya da evrak numarası) zorunludur.',
  context: `${report.companyName} · ${formatDateTR(report.periodFrom)} - ${formatDateTR(report.periodTo)}`,
  submitLabel: 'Kaydı ekle',
  saved: 'Gönderim kaydı eklendi.',
  // The version is the one of the report row the form was built from.
  fixed: () => ({ companyId: report.companyId, reportId: report.id, version: report.version }),
  fields: [
    choice('kind', 'Kayıt türü', TGB_REPORT_EVENT_LABELS, 'gonderim'),
    { key: 'eventDate', label: 'Tarih', kind: 'date', required: true, absent: 'Tarihi seçin.' },
    {
      key: 'portalRef',
      label: 'Portal referansı',
      kind: 'text',
      hint: 'Gönderim ve düzeltme gönderiminde zorunludur.',
      visibleWhen: ({ kind }) => SHOWS_REFERENCE.includes(String(kind)),
    },
    {
      key: 'docRef',
      label: 'Ek belge adı / numarası',
      kind: 'text',
      required: true,
      absent: 'Ek belge adını ya da numarasını yazın.',
      // The document name is mandatory whenever it is visible, so `required` is enough. The portal
      // reference can be visible and still optional, which is why that one needs `check`.
      visibleWhen: ({ kind }) => kind === 'ek_belge',
    },
    {
      key: 'note',
      label: 'Açıklama',
      kind: 'textarea',
      wide: true,
      hint: 'Ret gerekçesi ve düzeltme talebinde zorunludur.',
    },
  ],
});
