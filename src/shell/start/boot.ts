import '../../domain/index.js'
