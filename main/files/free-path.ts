import { existsSync } from 'node:fs';
import { parse } from 'node:path';

/** The path itself, or with a number behind its name when a file is there: "mizan-2.xlsx". */
export function freePath(path: string, suffix = (number: number) => `-${number}`): string {
  const { ext } = parse(path);
  const stem = path.slice(0, path.length - ext.length);
  let free = path;
  for (let number = 2; existsSync(free); number++) free = `${stem}${suffix(number)}${ext}`;
  return free;
}
