// Reads a workbook once in a process of its own, by the library alone or by the program, and tells the peak memory.
import { readFileSync } from 'node:fs';
import * as XLSX from '@e965/xlsx';
import { parseTasks } from '#workers/parse/tasks.ts';

const [path = '', way] = process.argv.slice(2);
const bytes = new Uint8Array(readFileSync(path));
if (way === 'bare') XLSX.read(bytes, { dense: true });
else await parseTasks.parseFile({ bytes, fileName: path, hints: {} }, () => {});
console.log(process.resourceUsage().maxRSS);
