require('@testing-library/react-native').configure({ asyncUtilTimeout: 30_000 })
