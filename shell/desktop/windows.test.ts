/*
 * Tests Windows behaviour without Windows. The first test runs on Linux and puts shell scripts
 * where the Windows programs are looked for, below a temporary SystemRoot; the second is a table
 * for typedPath, which takes the platform as an argument.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { typedPath } from '../file-browser.ts';

test.runIf(process.platform === 'linux')(
  'a PowerShell that a policy ends at once has asked nobody, and the explorer opens files in its place',
  async () => {
    const root = mkdtempSync(join(tmpdir(), 'zevra-windows-'));
    onTestFinished(() => rmSync(root, { recursive: true }));
    vi.stubEnv('SystemRoot', root);
    const { windows } = await import('./windows.ts');
    const { windowsProgram } = await import('./windows-programs.ts');
    mkdirSync(join(root, 'System32'));
    // On Linux a backslash is an ordinary character, so each program, even the one with two dots,
    // is a single file name inside System32.
    const stand = (program: string, script: string) =>
      writeFileSync(windowsProgram(program), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
    stand('WindowsPowerShell\\v1.0\\powershell.exe', 'exit 0');
    // It keeps its first argument and ends with 1, which openInExplorer counts as success.
    stand('..\\explorer.exe', `printf %s "$1" >'${join(root, 'acilan')}'; exit 1`);
    const question = { kind: 'open', title: 'Mizan', filters: [], folder: root, name: '' } as const;
    await expect(windows.chooseFiles?.(question)).rejects.toThrow('engellenmiş');
    await windows.openPath(root);
    expect(readFileSync(join(root, 'acilan'), 'utf8')).toBe(`"${root}"`);
    // For a path that doesn't exist the PowerShell error comes through.
    await expect(windows.openPath(join(root, 'yok.xlsx'))).rejects.toThrow('engellenmiş');
    vi.unstubAllEnvs();
  },
);

// Refused are a drive without a backslash, a second colon and a device name; console.xlsx only
// begins like one.
test.each([
  ['C:\\Raporlar', 'Işık A.Ş. mizan.xlsx', 'C:\\Raporlar\\Işık A.Ş. mizan.xlsx'],
  ['C:\\Raporlar', 'D:\\mizan.xlsx', 'D:\\mizan.xlsx'],
  ['C:\\Raporlar', '\\\\sunucu\\ortak\\mizan.xlsx', '\\\\sunucu\\ortak\\mizan.xlsx'],
  ['', 'D:\\', 'D:\\'],
  ['', 'mizan.xlsx', null],
  ['C:\\Raporlar', 'D:mizan.xlsx', null],
  ['C:\\Raporlar', 'C:\\mizan.xlsx:gizli', null],
  ['C:\\Raporlar', 'nul.xlsx', null],
  ['C:\\Raporlar', 'console.xlsx', 'C:\\Raporlar\\console.xlsx'],
])('on Windows, in "%s" the typed "%s" is %s', (folder, name, path) => {
  expect(typedPath(folder, name, 'win32')).toBe(path);
});
