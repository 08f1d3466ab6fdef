/*
 * Reads a firm card from a chosen source, lets the user tick fields, and writes those on the
 * company. `read` runs as a job and fills the preview and the ticks together; `write` then sends
 * the preview's id with the ticked keys and the newest known version. A failed read is shown
 * inside the window, a failed write as a toast. Success reports the updated company and closes the
 * window.
 */
import { useState } from 'react';
import { Notice } from '#kit/form/notice.tsx';
import { type Option, OptionSelect } from '#kit/form/option-select.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { PencereCercevesi } from '#kit/window/pencere-cercevesi.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import type { CompanySourceField } from '#shared/sirket/companies/source-fields.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { KaynakJobPanel } from '../../../veri/kaynaklar/kaynak-job-panel.tsx';
import { type FirmInfoAnswer, useSourceService } from '../../../veri/kaynaklar/source-service.ts';
import { useKaynakJob } from '../../../veri/kaynaklar/use-kaynak-job.ts';
import { FirmFieldTable } from './firm-field-table.tsx';

interface Props {
  company: Company;
  /** The company's accounting-program sources; the first is offered. */
  sources: readonly Option[];
  open: boolean;
  onOpenChange(open: boolean): void;
  onUpdated?(company: Company): void;
}

/** What the card lacks is taken over unless the user objects; what it holds only when he says so. */
const offered = ({ fields }: FirmInfoAnswer) =>
  new Set(fields.filter(({ status, current }) => status === 'farkli' && !current).map(({ key }) => key));

/**
 * `delete` returns true when the key was there, so one call both removes it and tells whether it
 * must be added instead. Working on a copy gives React a new set to notice and leaves the old
 * state untouched.
 */
function toggled(keys: ReadonlySet<CompanySourceField>, key: CompanySourceField) {
  const next = new Set(keys);
  if (!next.delete(key)) next.add(key);
  return next;
}

/** Reads a company's firm card in its accounting program and writes the chosen fields on the company card. */
export function KaynaktanGuncellePenceresi({ company, sources, open, onOpenChange, onUpdated }: Props) {
  const { readFirmInfo } = useSourceService();
  const job = useKaynakJob();
  // Kept for its version: the card may have been saved since the caller loaded `company`.
  const latest = useApiQuery('companies.get', { id: company.id }, { enabled: open });
  const update = useApiMutation('companies.kaynaktanGuncelle');
  // Only the initial value comes from `sources`; a list that changes later doesn't move the
  // choice. With no source the read button stays disabled.
  const [sourceId, setSourceId] = useState(sources[0]?.value ?? '');
  const [preview, setPreview] = useState<FirmInfoAnswer | null>(null);
  const [chosen, setChosen] = useState<ReadonlySet<CompanySourceField>>(new Set());
  const [failure, setFailure] = useState<string | null>(null);

  // The preview and the ticks must change together. Otherwise keys ticked for one answer could be
  // sent with the preview id of another.
  const show = (answer: FirmInfoAnswer | null) => {
    setPreview(answer);
    setChosen(answer ? offered(answer) : new Set());
  };
  const read = async () => {
    setFailure(null);
    // Not awaited, as reading the source doesn't depend on it. It renews the version that `write`
    // will send.
    void latest.refetch();
    try {
      show(await job.run('firma-karti', (jobId) => readFirmInfo({ companyId: company.id, sourceId, jobId })));
    } catch (error) {
      // Drops the earlier answer as well, so after a failed second read the fields of the first
      // can't be written.
      show(null);
      setFailure(errorMessage(error));
    }
  };
  const write = async () => {
    if (!preview || !chosen.size) return;
    // Until the query has answered, the company from the props is used. If that one is at version
    // 3 and the card was saved since, the query's version 4 is what gets sent.
    const { id, version } = latest.data ?? company;
    try {
      // Only the keys go out; the values themselves are found through the preview id. The array's
      // length also gives the number in the success message.
      const fields = [...chosen];
      const updated = await update.mutateAsync({ id, version, previewId: preview.previewId, fields });
      notifySuccess(`${fields.length} alan kaynaktan güncellendi.`);
      onUpdated?.(updated);
      // Reached only after a successful write. On an error the window stays open with its ticks,
      // so the user can try again.
      onOpenChange(false);
    } catch (error) {
      notifyError(error);
    }
  };

  return (
    <PencereCercevesi
      open={open}
      onOpenChange={onOpenChange}
      title="Kaynaktan güncelle"
      description={companyLabel(company)}
      size="lg"
      footer={
        <>
          <Button variant="outline" onClick={() => onOpenChange(false)}>
            Vazgeç
          </Button>
          <ActionButton
            permission="edit"
            module="yonetim"
            disabled={job.active || update.isPending}
            disabledReason={chosen.size ? null : 'Önce kaynağı okuyun ve güncellenecek alanları seçin.'}
            onClick={write}
          >
            Seçilenleri güncelle
          </ActionButton>
        </>
      }
    >
      <div className="grid gap-4">
        <div className="flex flex-wrap items-center gap-3">
          {sources.length > 1 && (
            <div className="w-72">
              <OptionSelect
                id="firma-karti-kaynagi"
                label="Veri kaynağı"
                value={sourceId}
                onChange={(next) => {
                  setSourceId(next);
                  // The shown fields belong to the source just left, so they go, and the new
                  // source has to be read before anything can be written.
                  show(null);
                }}
                options={sources}
                disabled={job.active}
              />
            </div>
          )}
          <Button variant={preview ? 'outline' : 'default'} disabled={job.active || !sourceId} onClick={read}>
            {preview ? 'Yeniden oku' : 'Firma kartını oku'}
          </Button>
        </div>
        <KaynakJobPanel jobId={job.jobId} active={job.active} title="Firma kartı okunuyor" />
        {failure && <Notice tone="danger">{failure}</Notice>}
        {preview && (
          <FirmFieldTable
            fields={preview.fields}
            chosen={chosen}
            onToggle={(key) => setChosen((keys) => toggled(keys, key))}
          />
        )}
      </div>
    </PencereCercevesi>
  );
}
