import { act, screen, waitFor } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { registerOzetSaglayici } from '#main/rapor/assessment/providers.ts';
import { offerReports } from '#main/rapor/definitions/registry.ts';
import { testCore } from '#main/testing/test-core.ts';
import { testReport, testSummary } from '#main/testing/test-reports.ts';
import { figure } from '#shared/money/figure.ts';
import { connectPage } from '../../app/testing/bridge.ts';
import { PageHeader } from '../page/page-header.tsx';
import { renderInKit } from '../testing/kit-frame.tsx';
import { YUKLEME_ZAMAN_ASIMI_MS } from './ekran-ozeti.tsx';
import { EskiOzetBloku } from './eski-ozet-bloku.tsx';
import { GenelDegerlendirmeNotu } from './genel-degerlendirme-notu.tsx';

offerReports(
  testReport({ code: 'hazir' }),
  testReport({ code: 'bitmeyen', build: () => new Promise(() => {}) }),
);
for (const code of ['hazir', 'bitmeyen'])
  registerOzetSaglayici(code, () =>
    testSummary({
      puan: figure('0', []),
      dikkat: [
        {
          oncelik: 'yuksek',
          metin: 'Ada: Stok şişti',
          hedef: { rota: '/stok' },
          sure: 'Bu ay',
          sorumlu: 'Depo',
        },
        { oncelik: 'orta', metin: 'Kasa sayılmadı' },
      ],
      toplamDikkat: 4,
    }),
  );

async function connect() {
  const core = await testCore();
  await core.signedIn('sahip');
  connectPage((name, payload, context) => core.router.dispatch(name, payload, context));
}

const page = (code: string, { strip = true, enabled = true, attention = ['Stok şişti'] } = {}) => (
  <>
    <PageHeader title="Stok" ozet={strip ? undefined : false} />
    <main>
      <GenelDegerlendirmeNotu code={code} enabled={enabled} />
      {strip && <EskiOzetBloku eski={{ headline: '3 depo', attention, next: [] }} onek="stok" kimlik="s" />}
    </main>
  </>
);
const strip = () => screen.getByTestId('ozet-seridi');
const happening = () => screen.getByRole('region', { name: 'Ne oluyor?' }).querySelector('ul')?.textContent;

test('the header shows what the screen says itself, as grave as the evaluation finds it, and alone without one', async () => {
  await connect();
  const { rerender } = renderInKit(page('hazir'));
  expect(strip().dataset.ozetDurum).toBe('yukleniyor');
  expect((await screen.findByTestId('genel-degerlendirme-puan')).textContent).toContain('0 / 100');
  expect(happening()).toBe('3 depo');
  expect(strip().closest('main')).toBeNull();
  const [finding, ...others] = screen.getAllByText(/Stok şişti/);
  expect(finding?.closest('button')?.dataset.hedefRota).toBe('/stok');
  expect(finding?.closest('li')?.dataset.onem).toBe('yuksek');
  expect(others).toEqual([]);
  expect(screen.queryByText('Kasa sayılmadı')).toBeNull();
  screen.getByText('Bu ay · Depo');
  screen.getByText('Dikkat maddelerinin en önemli 2 tanesi gösteriliyor (toplam 4).');

  rerender(page('hazir', { enabled: false }));
  expect(happening()).toBe('3 depo');
  rerender(page('tanimsiz'));
  await waitFor(() => expect(happening()).toBe('3 depo'));
});

test('below a header without a strip the note draws its own', async () => {
  await connect();
  renderInKit(page('hazir', { strip: false }));
  expect((await screen.findByTestId('ozet-seridi')).closest('main')).not.toBeNull();
  expect(happening()).toMatch(/^Durum iyi\./);
});

test('an evaluation that does not come gives way to what the screen says itself', async () => {
  await connect();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  renderInKit(page('bitmeyen', { attention: [] }));
  expect(happening()).toBe('Özet hazırlanıyor.');
  await act(() => vi.advanceTimersByTimeAsync(YUKLEME_ZAMAN_ASIMI_MS));
  expect(happening()).toBe('3 depo');
  screen.getByText(/dikkat isteyen bir konu olabilir/);
});
