namespace Corvane.LogBook.Accounts;

/// <summary>The log book was made by a later version of the application, which may store things that this one does not know of.</summary>
internal sealed class LaterVersionException() : IOException(LocalizeHelper.Get("profile/log_book_of_later_version"));
