/*
 * Runs the standard import with a sample spec and an `onApply` that writes nothing, for the
 * company and period chosen in the app. The test of the wizard uses the same spec.
 */
import type { ImportSpec } from '#shared/belge/imports/import-spec.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useBaglam } from '../../app/context/screen-context.ts';
import { StandartIceAktarma } from './standart-ice-aktarma.tsx';

/**
 * Number, date and amount are the identity columns, so two rows that agree in these three count as
 * the same one even if their description differs. `totalColumn` holds the key of the column that
 * is summed.
 */
export const DEMO_IMPORT_SPEC: ImportSpec = {
  kind: 'ornek-odeme',
  totalColumn: 'tutar',
  columns: [
    {
      key: 'belgeNo',
      label: 'Belge no',
      synonyms: ['Fatura no', 'Evrak no'],
      kind: 'text',
      required: true,
      identity: true,
      hint: 'belge numarasını',
    },
    {
      key: 'tarih',
      label: 'Tarih',
      synonyms: ['Belge tarihi'],
      kind: 'date',
      required: true,
      identity: true,
    },
    { key: 'tutar', label: 'Tutar', synonyms: ['Toplam'], kind: 'money', required: true, identity: true },
    {
      key: 'currency',
      label: 'Para birimi',
      synonyms: ['Döviz'],
      kind: 'currency',
      required: false,
      identity: false,
    },
    { key: 'vade', label: 'Vade (gün)', synonyms: [], kind: 'integer', required: false, identity: false },
    { key: 'aciklama', label: 'Açıklama', synonyms: [], kind: 'text', required: false, identity: false },
  ],
};

/** The import without anything to write: its run is recorded all the same. */
export function StandartIceAktarmaDemo() {
  // Without a company the id is null, and the wizard stops at its company step. The name is shown
  // only when the id is there too, so the label can't name a company the import wouldn't go to.
  const { company, period } = useAppContext();
  const { companyId } = useBaglam();
  return (
    <StandartIceAktarma
      spec={DEMO_IMPORT_SPEC}
      companyId={companyId ?? null}
      companyLabel={companyId && company ? `${company.code} · ${company.name}` : 'Şirket seçilmedi'}
      periodKey={period ? String(period.year) : null}
      periodLabel={period?.label ?? 'Dönem seçilmedi'}
      onApply={async () => {}}
    />
  );
}
