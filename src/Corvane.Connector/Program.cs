System.Console.WriteLine(System.AppContext.BaseDirectory); return 0;
