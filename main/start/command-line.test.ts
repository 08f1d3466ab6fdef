/*
 * Checks how start options are read and how they are put together again for a restart. A table
 * feeds argument lists to parseArgs and compares the whole result; a second test hands a used
 * command line to yenidenBaslatSecenekleri and looks at the program and arguments it gives back.
 */
import { expect, test } from 'vitest';
import { parseArgs, yenidenBaslatSecenekleri } from './command-line.ts';

/**
 * Sixteen digits four times make the 64 lower-case hex digits that a reset token needs. The table
 * also tries 63 digits and upper case, which are passed over.
 */
const TOKEN = '0123456789abcdef'.repeat(4);

test.each([
  [['--data-dir="D:\\Muhasebe Veri"', '--data-dir=""'], { dataDir: 'D:\\Muhasebe Veri' }],
  [
    ['--smoke-test=full', '--smoke-routes= /veri ,veri,gecici:/analiz'],
    { smoke: 'full', smokeRoutes: ['/veri', 'gecici:/analiz'] },
  ],
  [['--smoke-test=hepsi', '--smoke-routes=/a', '--smoke-routes='], { smoke: 'basic' }],
  [['--smoke-scenarios=kurlar, smokeWp166'], { smokeScenarios: ['kurlar', 'smokeWp166'] }],
  [['--smoke-part=koyu', '--smoke-share=1/3'], { smokePart: 'koyu', smokeShare: { rest: 1, of: 3 } }],
  [['--fabrika-sifirla', '--fabrika-sifirla-devam'], { fabrikaSifirla: true, fabrikaDevam: true }],
  [[`--fabrika-sifirla-uygula="${TOKEN}"`], { fabrikaUygula: TOKEN }],
  [[`--fabrika-sifirla-uygula=${TOKEN.slice(1)}`, `--fabrika-sifirla-uygula=${TOKEN.toUpperCase()}`], {}],
  [['--fabrika-sifirla=evet', '--data-dir', 'mizan.xlsx'], {}],
])('%j', (args, options) => {
  // A row names only what differs from the defaults, so {} means that no argument had an effect.
  expect(parseArgs(args)).toEqual({ smoke: 'off', smokeRoutes: [], ...options });
});

test('a restart keeps the arguments but never a used reset option, and starts the portable file itself', () => {
  const argv = [
    'zevra',
    'main.js',
    '--data-dir=/veri',
    '--fabrika-sifirla',
    `--fabrika-sifirla-uygula=${TOKEN}`,
  ];
  expect(
    yenidenBaslatSecenekleri({ PORTABLE_EXECUTABLE_FILE: ' ' }, argv, '/zevra', { token: TOKEN }),
  ).toEqual({
    execPath: '/zevra',
    args: ['main.js', '--data-dir=/veri', `--fabrika-sifirla-uygula=${TOKEN}`],
  });
  expect(yenidenBaslatSecenekleri({ PORTABLE_EXECUTABLE_FILE: '/usb/zevra' }, argv, '/zevra').execPath).toBe(
    '/usb/zevra',
  );
});
