import { startService } from './service';

const PORT = 8350;
const service = await startService({ port: PORT }).catch((error: NodeJS.ErrnoException) => {
  if (error.code === 'EADDRINUSE') return startService();
  throw error;
});
process.on('SIGINT', () => process.exit());
console.log(`The development service is running; Ctrl+C ends it. Start the application with it:
  QV_DEV_SERVICE=${service.url} npm start`);
