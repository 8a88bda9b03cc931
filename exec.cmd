@rem npm start begins with "exec", so that a signal reaches the service and not its shell. Windows knows no such word.
@%*
