// node tools/preview.ts [PORT]: the real window in any browser, for drawing screens without the shell.
import { startPreview } from './preview/server.ts';

const { url } = await startPreview(Number(process.argv[2] ?? 5173));
console.log(`Pencere: ${url}#/yonetim/sirketler`);
