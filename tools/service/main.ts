import { startService } from './service';

const PORT = 8350;
const service = await startService({ port: PORT }).catch((error: NodeJS.ErrnoException) => {
  if (error.code === 'EADDRINUSE') return startService();
  throw error;
});
process.on('SIGINT', () => process.exit());
const start =
  process.platform === 'win32'
    ? `$env:QV_DEV_SERVICE='${service.url}'; npm start`
    : `QV_DEV_SERVICE=${service.url} npm start`;
console.log(`The development service is running; Ctrl+C ends it. Start the application with it:
  ${start}`);
