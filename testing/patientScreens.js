require('@testing-library/react-native').configure({ asyncUtilTimeout: 25_000 })
