/** How much longer anything may take in `npm test`, where all checks run at once, also on a busy machine. */
module.exports = process.env.CI ? 4 : 1
