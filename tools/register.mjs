// node --import ./tools/register.mjs file.ts: runs TypeScript, and imports .mqh files as text, as the bundler does.
import { register } from 'node:module';

register('./text_files.mjs', import.meta.url);
await import('tsx');
