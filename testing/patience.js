// On a busy machine everything takes longer; a test that hangs is still found.
jest.setTimeout(30_000)
