/*
 * Plays the whole update through the window: a failed read, a second read, one more tick, and the
 * write. Reading the source is replaced by a mock, while the page's calls go to a real test core,
 * so the write is checked against the preview kept there. For that the mock and the core have to
 * use the same preview id.
 */
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { renderInKit } from '#kit/testing/kit-frame.tsx';
import { keepFirmInfoPreview } from '#main/sirket/companies/firm-info-previews.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { evaluateFirmInfo } from '#shared/sirket/companies/firm-info.ts';
import { connectPage } from '../../../app/testing/bridge.ts';
import { type SourceService, SourceServiceContext } from '../../../veri/kaynaklar/source-service.ts';
import { KaynaktanGuncellePenceresi } from './kaynaktan-guncelle-penceresi.tsx';

const user = userEvent.setup();

test('what the card lacks is offered; what it holds is replaced only once ticked', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const company = await owner.call('companies.create', { code: 'ADA', name: 'Ada', city: 'İzmir' });
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));

  // Gives one field of each sort: the name is equal, the city differs from the one on the card,
  // and the phone is missing on the card.
  const { fields } = evaluateFirmInfo(company, {
    name: { column: 'Unvan', value: 'Ada' },
    city: { column: 'Il', value: 'Aydın' },
    phone: { column: 'Tel', value: '0232' },
  });
  const nowMs = Date.parse(TEST_TIME);
  const preview = {
    userId: owner.user.id,
    companyId: company.id,
    sourceId: 'k',
    origin: 'dbo.Firma',
    fields,
  };
  // Stored under the id that the mocked read returns, because the write sends only that id and the
  // field keys. It is set to expire a millisecond after the test's time, so it still counts at
  // that time.
  keepFirmInfoPreview(
    core.router,
    'p',
    { ...preview, reasonText: 'Kaynaktan', expiresAtMs: nowMs + 1 },
    nowMs,
  );
  // The first call fails and every later one succeeds. This shows that the same button can be used
  // again after an error.
  const readFirmInfo = vi
    .fn<SourceService['readFirmInfo']>()
    .mockRejectedValueOnce(new ZvError('DOGRULAMA', 'Sunucuya bağlanılamadı.'))
    .mockResolvedValue({ previewId: 'p', fields });
  // Reports that there is no job, and also stands in for `cancel`, as this test needs neither
  // progress nor cancelling.
  const status = async () => ({ state: 'yok', step: null, progress: null, message: null }) as const;
  const service = { jobs: { status, cancel: status }, readFirmInfo };
  const onUpdated = vi.fn();
  renderInKit(
    <SourceServiceContext value={service}>
      <KaynaktanGuncellePenceresi
        company={company}
        sources={[{ value: 'k', label: 'Zirve' }]}
        open
        onOpenChange={() => {}}
        onUpdated={onUpdated}
      />
    </SourceServiceContext>,
    owner.user,
  );

  const read = await screen.findByRole('button', { name: 'Firma kartını oku' });
  await user.click(read);
  await screen.findByText('Sunucuya bağlanılamadı.');
  await user.click(read);
  await screen.findByRole('checkbox', { name: 'Telefon alanını güncelle', checked: true });
  // Only the phone is ticked. The city differs as well, but the card already holds one.
  expect(screen.getAllByRole('checkbox', { checked: true })).toHaveLength(1);
  expect(screen.getByRole('checkbox', { name: 'Unvan alanını güncelle' })).toHaveProperty('disabled', true);

  // Adds the city to the phone, hence the two fields in the success message.
  await user.click(screen.getByRole('checkbox', { name: 'İl alanını güncelle' }));
  await user.click(screen.getByRole('button', { name: 'Seçilenleri güncelle' }));
  await screen.findByText('2 alan kaynaktan güncellendi.');
  await waitFor(() => expect(onUpdated).toHaveBeenCalledOnce());
  // The card was created once and written once, which makes version 2. Both fields arrive in a
  // single write.
  expect(onUpdated.mock.lastCall?.[0]).toMatchObject({ phone: '0232', city: 'Aydın', version: 2 });
});
