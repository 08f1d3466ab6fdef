/*
 * Checks how a computer's role is worked out from program settings, on a made-up Windows machine
 * whose files, shortcuts and command output are given as plain values. The first group runs the
 * whole detection, from finding the settings to the role. The second hands XML straight to the GMS
 * scanner and compares the four fields it returns.
 */
import { expect, test } from 'vitest';
import { scanGmsSettingsXml } from './gms.ts';
import { createProgramConfigReader } from './role.ts';

/**
 * Port=9 stands in another section and must not replace the 1450 of the first line. Sifre is there
 * to show that it doesn't get into the result.
 */
const AYAR = [
  'Bilgisayar = tcp:ANA\\ESKI,1450',
  '[ayarlar]',
  'sqladi=ZRV2019EXP',
  'Paylasim=Şirket',
  'Sifre=gizli',
  '[Diger]',
  'Port=9',
].join('\r\n');

function detect(files: Record<string, Uint8Array>, machineName: string) {
  // Keyed by the last argument of the command. C: has no entry, so its kind is unknown and D: is
  // the one fixed drive.
  const outputs: Record<string, string> = {
    drives: 'Sürücüler: C:\\ D:\\ Z:\\',
    'D:': 'D: - Sabit Sürücü',
    'Z:': 'Z: - Remote/Network Drive',
  };
  return createProgramConfigReader({
    machineName,
    deps: {
      platform: 'win32',
      env: { PUBLIC: 'C:\\Ortak' },
      readFile: async (path) => files[path] ?? null,
      listFiles: async () => ['Zirve.LNK'],
      // Only the shortcut script is run with an environment, which tells it apart from the drive
      // queries.
      run: async (_exe, args, _ms, env) => ({
        code: 0,
        stderr: '',
        stdout: env ? `${env.ZV_LNK_FILES}|E:\\Prog\\ZirveNet.exe\r\n` : (outputs[args.at(-1) ?? ''] ?? ''),
      }),
    },
  }).detect([]);
}

// The same settings come in UTF-16 with a byte order mark, in UTF-8 and in a single-byte encoding
// where 0xDE is Ş; backupPath shows whether that letter was decoded.
test.each([
  ['D:\\zirvenet', Buffer.from(`\uFEFF${AYAR}`, 'utf16le'), 'D: sürücüsündeki'],
  ['\\\\ANA\\zirvenet', Buffer.from(AYAR), 'yol.txt dosyasındaki'],
  ['E:\\Prog', Buffer.from(AYAR.replace('Ş', '\xde'), 'latin1'), 'Zirve.LNK kısayolunun'],
])(
  'the settings in %s make a terminal of every computer but the one they name',
  async (folder, bytes, via) => {
    // The file on the network drive Z: names UZAK, so the expected ANA also proves that it wasn't
    // used.
    const files = {
      [`${folder}\\Ayar.ini`]: bytes,
      'C:\\zirvenet\\yol.txt': Buffer.from(folder.startsWith('\\\\') ? folder : ''),
      'Z:\\zirvenet\\Ayar.ini': Buffer.from('Bilgisayar=UZAK'),
    };
    const detection = await detect(files, 'MASA2');
    expect(detection).toMatchObject({
      role: 'terminal',
      mainHost: 'ANA',
      zirve: {
        instance: 'ZRV2019EXP',
        port: 1450,
        backupPath: '\\\\ANA\\Şirket\\Yedek',
        foundVia: expect.stringContaining(via),
      },
    });
    expect(JSON.stringify(detection)).not.toContain('gizli');
    // The host is compared without regard to case, and a computer without any settings gets no
    // role.
    expect([(await detect(files, 'ana')).role, (await detect({}, 'ana')).role]).toEqual([
      'ana_makine',
      'bilinmiyor',
    ]);
  },
);

test.each([
  [
    '<add name="Ana" connectionString="Password=&quot;a;Server=gizli&quot;;Data Source=HOST,1500;Initial Catalog=ORTAK"/>',
    ['HOST', null, 1500, 'ORTAK'],
  ],
  [
    '<add key="SunucuSifre" value="Server=GIZLI"/><add key="Sunucu" value="ANA\\GMS"/>',
    ['ANA', 'GMS', null, null],
  ],
  ['<A><Port>99999</Port><SqlPort>1433</SqlPort><Veritabani>a;b</Veritabani></A>', [null, null, 1433, null]],
  [
    '<MailServer>smtp.ornek.com</MailServer><MailPort>587</MailPort><ServerTimeout>30</ServerTimeout><Sunucu>ANA:1450</Sunucu>',
    ['ANA', null, 1450, null],
  ],
  ['<!doctype a><Server>ANA</Server>', [null, null, null, null]],
])('%s', (xml, [host, instance, port, database]) => {
  expect(scanGmsSettingsXml(xml)).toEqual({ host, instance, port, database });
});
