import { criteriaOf } from '#shared/bordro/uygunluk/catalog.ts';
import { calculateSample, snapshot } from '../../actions/calculator.ts';
import { afterPaint, probeScreen, waitUntil } from '../../probes.ts';
import { ownCompany, select } from '../../scene/company.ts';
import type { Scene } from '../../scene/scene.ts';
import { MIN_WINDOW } from '../../screen-pass.ts';
import { User } from '../../user.ts';

interface PayrollCase {
  route: string;
  /** Worked out by hand for the booklet's example, with the law's values. */
  expected: string;
  file: string;
  /** One of the values was never confirmed. */
  unverified?: boolean;
}

const GROSS_NET: PayrollCase = {
  // January 2026: 50.000 − 7.000 − 500 of premiums; tax 42.500 × 15 % − 4.211,33; stamp 379,50 − 250,70.
  route: '/uyum/bordro/brut-net',
  expected: '40.207,53',
  file: 'smoke-bordro-brut-net.png',
};
const CASES: readonly PayrollCase[] = [
  GROSS_NET,
  {
    // The year's exemption at the minimum wage: 6 × 4.211,33, then 4.537,75 in July, which crosses 190.000, and
    // 5 × 28.075,50 × 20 %.
    route: '/uyum/bordro/yillik',
    expected: '57.881,23',
    file: 'smoke-bordro-yillik.png',
  },
  {
    // The same employee and one with the minimum wage: 40.207,53 + 28.075,50.
    route: '/uyum/bordro/toplu',
    expected: '68.283,03',
    file: 'smoke-bordro-toplu.png',
  },
  {
    // The ceiling 73.729,87 × (10 + 13/365) less 7,59 ‰, and 56 days of 100.000 ÷ 30 less 15 % and 7,59 ‰.
    route: '/uyum/bordro/kidem-ihbar',
    expected: '891.558,54',
    file: 'smoke-bordro-kidem-ihbar.png',
  },
  {
    // The whole premium of the employer: 9 × 33.030 × 21,75 %.
    route: '/uyum/bordro/sgk-tesvikleri',
    expected: '64.656,23',
    file: 'smoke-bordro-sgk-tesvikleri.png',
  },
  {
    // 112,50 for each of the month's 200 hours and 750 a day: 1.687,50 + 2.812,50 + 843,75 + 4.500 + 2.250 + 10.500.
    route: '/uyum/bordro/iscilik-alacaklari',
    expected: '22.593,75',
    file: 'smoke-bordro-iscilik-alacaklari.png',
    unverified: true,
  },
];

const RESULT = '[aria-label="Sonuç"]';
const FURTHER_DOWN = [800, 1600];

/** What the screen shows of the case; its pictures also go further down. */
async function runCase({ window, dataDir }: Scene['stage'], { route, expected, file }: PayrollCase) {
  const clicked = await calculateSample(window, {
    route,
    example: { label: 'Kitapçık örneği' },
    calculate: { label: 'Hesapla' },
  });
  const shows = (text: string, within: string) =>
    `document.querySelector('${within}')?.innerText.includes(${JSON.stringify(text)}) ?? false`;
  const found = await waitUntil(window, shows(expected, RESULT));
  await afterPaint(window);
  const { overflowX, badText } = await probeScreen(window);
  await snapshot(window, dataDir, file, 0);
  for (const [index, top] of FURTHER_DOWN.entries())
    await snapshot(window, dataDir, file.replace('.png', `-alt${index + 1}.png`), top);
  return {
    ...clicked,
    found,
    overflowX,
    badText,
    verificationBadge: await window.run<boolean>(shows('Doğrulanmalı', RESULT)),
    disclaimer: await window.run<boolean>(shows('bilgilendirme amaçlıdır', '#icerik')),
  };
}

/** Every payroll calculator gives for the booklet's example what the law's values give by hand. */
export async function smokeBordro(scene: Scene): Promise<void> {
  const play = async (one: PayrollCase) =>
    scene.check(one.file, await runCase(scene.stage, one), {
      example: true,
      calculate: true,
      found: true,
      overflowX: false,
      badText: [],
      verificationBadge: one.unverified ?? false,
      disclaimer: true,
    });
  for (const one of CASES) await play(one);
  await scene.stage.window.setSize(MIN_WINDOW);
  await play({ ...GROSS_NET, file: 'smoke-bordro-min-brut-net.png' });
}

/** The payroll screens without a calculator: saved results, the values of earlier years, incentives by employee. */
export async function bordroKayitlari(scene: Scene): Promise<void> {
  const companyId = await ownCompany(scene, { name: 'Bordrolu Çalışan A.Ş.' }, (id) => [
    {
      list: () => scene.call('bordro.liste', { companyId: id }),
      archive: (change) => scene.call('bordro.arsivle', change),
    },
    {
      list: () => scene.call('sgkTesvik.isyerleri', { companyId: id }),
      archive: (change) => scene.call('sgkTesvik.arsivle', { ...change, target: 'isyeri' }),
    },
  ]);
  const wage = { period: '2026-01', grossMinor: 50_000_00, treasuryDiscount: 'yok' } as const;
  await scene.call('bordro.kaydet', {
    companyId,
    title: 'Ocak ücreti',
    calculation: { kind: 'brut_net', input: wage },
  });
  const workplaceId = await insuredWorkplace(scene, companyId);
  await select(scene, companyId);
  const user = new User(scene.stage.window);
  await user.opens('/uyum/bordro/merkez');
  await scene.shows('kayıtlı hesap', user.sees('Ocak ücreti Brütten nete Ocak 2026 40.207,53 ₺', 'main'));
  await user.opens('/uyum/bordro/gecmis-parametreler');
  await user.chooses('Yıl', '2024');
  await scene.shows('2024 tavanı', user.sees('01.07.2024 – 31.12.2024 41.828,42 ₺', 'main'));
  await scene.shows('2024 ücret tarifesi', user.sees('230.000,00 ₺ – 870.000,00 ₺ %27', 'main'));
  await user.opens(`/uyum/bordro/sgk-uygunluk?isyeri=${workplaceId}&ay=2026-06&sekme=kullanim`);
  // The general discount of 2 points.
  await scene.shows('çalışanın desteği', user.sees('1.000,00 ₺', 'main table'));
}

/** A workplace that meets what the general discount asks, with an employee who earns 50.000 in June 2026. */
async function insuredWorkplace(scene: Scene, companyId: string): Promise<string> {
  const { id: workplaceId } = await scene.call('sgkTesvik.isyeriKaydet', { companyId, name: 'Merkez' });
  const { id: employeeId } = await scene.call('sgkTesvik.calisanKaydet', {
    workplaceId,
    code: 'P1',
    hireDate: '2025-06-02',
  });
  for (const { id: criterionId, auto, scope } of criteriaOf({ key: '05510' }))
    if (!auto)
      await scene.call('sgkTesvik.sartKaydet', {
        workplaceId,
        criterionId,
        answer: 'saglandi',
        ...(scope === 'calisan' && { employeeId }),
      });
  const { result } = await scene.call('sgkTesvik.aylikKaydet', {
    workplaceId,
    period: '2026-06',
    insuredCount: 1,
    rows: [{ employeeId, fullMonthWageMinor: 50_000_00 }],
  });
  scene.check(
    'uygun teşvik',
    result.employees.map(({ chosenKey, totalSupport }) => [chosenKey, totalSupport.value]),
    [['05510', '1000']],
  );
  return workplaceId;
}
