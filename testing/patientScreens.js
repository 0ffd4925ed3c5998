const patience = require('./patience')

require('@testing-library/react-native').configure({ asyncUtilTimeout: 10_000 * patience })
