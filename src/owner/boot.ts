import '../domain/index.js'
