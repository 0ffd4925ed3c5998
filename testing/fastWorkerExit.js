// Lets a Jest worker end without freeing its memory (see jest.config.js).
if (process.argv[1]?.includes('jest-worker')) process.on('exit', () => process.exit())
