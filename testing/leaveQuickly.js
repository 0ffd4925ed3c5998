if (process.argv[1]?.includes('jest-worker')) process.on('exit', () => process.exit())
