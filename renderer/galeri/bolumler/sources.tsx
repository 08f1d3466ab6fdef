/*
 * Shows the screens for updating a company from an accounting source, running them against an
 * in-memory service instead of a real connection. SourceSamples loads the companies and passes the
 * first one to Samples, which creates the service and provides it through SourceServiceContext to
 * everything below. The service has one source that answers and one that fails, so both paths of
 * the update window can be tried.
 */
import { useState } from 'react';
import { Button } from '#kit/primitives/button.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { evaluateFirmInfo } from '#shared/sirket/companies/firm-info.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { KaynakJobPanel } from '../../veri/kaynaklar/kaynak-job-panel.tsx';
import { ProfileBadge } from '../../veri/kaynaklar/profile-badge.tsx';
import { SecurityNote } from '../../veri/kaynaklar/security-note.tsx';
import { type SourceService, SourceServiceContext } from '../../veri/kaynaklar/source-service.ts';
import { KaynaktanGuncellePenceresi } from '../../yonetim/companies/source-update/kaynaktan-guncelle-penceresi.tsx';
import { Demo } from '../demo.tsx';

/**
 * In milliseconds, so a read takes 1.5 seconds and the waiting state stays visible long enough to
 * be seen.
 */
const READING_MS = 1_500;

/**
 * The value is what arrives as sourceId in readFirmInfo. 'bozuk' is compared there by name, so
 * renaming it here alone would turn the failing source into a working one.
 */
const SOURCES = [
  { value: 'ornek', label: 'Zirve 2026' },
  { value: 'bozuk', label: 'Ulaşılamayan sunucu' },
];

/** Stands in for an accounting program, with a firm card in which every outcome occurs. */
const sampleService = (company: Company): SourceService => ({
  jobs: {
    // Returns the same running state on each call, so the job panel stays at 0.456 and does not
    // reach an end.
    status: async () => ({
      state: 'calisiyor',
      step: 'Sunucuya bağlanılıyor',
      progress: 0.456,
      message: null,
    }),
    // Resolves without touching the state, so status still reports a running job afterwards.
    cancel: async () => {},
  },
  async readFirmInfo({ sourceId }) {
    await new Promise((resolve) => setTimeout(resolve, READING_MS));
    // Comes after the wait, so the failure shows up only once the loading state has been
    // displayed, as it would with a slow server.
    if (sourceId === 'bozuk') throw new ZvError('DOGRULAMA', 'Sunucuya bağlanılamadı.');
    // The values are picked to differ in outcome: name repeats the company's own name, so there is
    // nothing to change, taxNo has only five digits, and phone is null although its column is
    // given.
    const { fields } = evaluateFirmInfo(company, {
      name: { column: 'Unvan', value: company.name },
      taxNo: { column: 'Vergino', value: '12345' },
      taxOffice: { column: 'Vergidairesi', value: 'Büyük Mükellefler Vergi Dairesi Başkanlığı' },
      city: { column: 'Il', value: 'Kahramanmaraş' },
      phone: { column: 'Telefon', value: null },
    });
    return { previewId: 'ornek', fields };
  },
});

export function SourceSamples() {
  // While the query has no data, the empty array makes company undefined; the same happens when
  // the list is empty.
  const [company] = useApiQuery('companies.list', {}).data ?? [];
  // Samples is a separate component so that its hooks run only once a company exists; hooks may
  // not be called conditionally inside a single component.
  return company ? <Samples company={company} /> : null;
}

function Samples({ company }: { company: Company }) {
  // The function form of useState creates the service on the first render only, so the context
  // value keeps its identity when the window opens or closes. The service also keeps the company
  // it was created with, even if the prop changes later.
  const [service] = useState(() => sampleService(company));
  const [open, setOpen] = useState(false);
  return (
    <SourceServiceContext value={service}>
      <Demo title="KaynakJobPanel">
        <KaynakJobPanel jobId="ornek" active title="Firma kartı okunuyor" />
      </Demo>
      <Demo title="SecurityNote">
        <SecurityNote />
      </Demo>
      <Demo title="ProfileBadge">
        <div className="flex flex-wrap gap-2">
          <ProfileBadge verified={null} />
          <ProfileBadge verified="dogrulandi" />
          <ProfileBadge verified="dogrulanmali" />
        </div>
      </Demo>
      <Demo title="KaynaktanGuncellePenceresi">
        <Button variant="outline" className="justify-self-start" onClick={() => setOpen(true)}>
          Kaynaktan güncelle
        </Button>
        <KaynaktanGuncellePenceresi company={company} sources={SOURCES} open={open} onOpenChange={setOpen} />
      </Demo>
    </SourceServiceContext>
  );
}
